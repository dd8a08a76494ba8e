import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { control } from './control'
import { userDataFolder } from './paths'
import { refuse, routes, startLoopback } from './road/loopback'

type Operation = (...args: unknown[]) => unknown

/** Offers the control to whoever knows the secret; without one it doesn't exist. */
export async function serveControl(secret = process.env.LUMORA_CONTROL): Promise<void> {
  if (!secret) return
  // Whoever controls the client holds its input open. When he's gone, nobody else would end it.
  process.stdin.once('end', () => process.exit()).resume()
  routes.set('/control', async (body, request, response) => {
    const { name, args } = JSON.parse(String(body))
    const isAllowed = request.headers.authorization === secret && Object.hasOwn(control, name)
    if (!isAllowed) return refuse(response, 403)
    const operation = control[name as keyof typeof control] as Operation
    response.end(JSON.stringify((await operation(...args)) ?? null))
  })
  const address = `http://127.0.0.1:${await startLoopback()}/control`
  mkdirSync(userDataFolder(), { recursive: true })
  writeFileSync(join(userDataFolder(), 'control-address'), address)
}
