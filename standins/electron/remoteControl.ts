import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Control } from './control'

type Remote = {
  [Name in keyof Control]: (
    ...args: Parameters<Control[Name]>
  ) => Promise<Awaited<ReturnType<Control[Name]>>>
}

/**
 * The control of a client in another process, which was started with this secret in LUMORA_CONTROL.
 * Usable as soon as the client has a window.
 */
export function remoteControl(userData: string, secret: string): Remote {
  const call = async (name: string, args: unknown[]) => {
    const response = await fetch(readFileSync(join(userData, 'control-address'), 'utf8'), {
      method: 'POST',
      headers: { authorization: secret },
      body: JSON.stringify({ name, args }),
    })
    if (!response.ok) throw new Error(`The client refused "${name}" (${response.status})`)
    return response.json()
  }
  return new Proxy({} as Remote, {
    get:
      (_target, name) =>
      (...args: unknown[]) =>
        call(String(name), args),
  })
}
