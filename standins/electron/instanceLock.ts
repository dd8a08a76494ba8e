import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { rmSync } from 'node:fs'
import { createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { userDataFolder } from './paths'

type Notice = (argv: string[], folder: string) => void

let held: boolean | undefined

/**
 * One client per user data folder. Whoever listens at the folder's own address holds the lock, so
 * it's free again the moment that its holder ends, however it ends.
 */
export function holdInstanceLock(notice: Notice): boolean {
  held ??= take(notice)
  return held
}

function take(notice: Notice): boolean {
  const address = lockAddress()
  if (listen(address, notice)) return true
  if (tell(address)) return false
  // A file that nobody listens at was left by a client that crashed.
  rmSync(address, { force: true })
  return listen(address, notice)
}

function lockAddress(): string {
  const name = createHash('sha256').update(userDataFolder()).digest('hex').slice(0, 24)
  return process.platform === 'win32'
    ? `\\\\.\\pipe\\lumora-${name}`
    : join(tmpdir(), `lumora-${name}.lock`)
}

function listen(address: string, notice: Notice): boolean {
  const server: Server = createServer((socket) => {
    let text = ''
    socket.on('data', (data) => (text += data))
    socket.on('error', () => undefined)
    socket.on('end', () => {
      const { argv, folder } = JSON.parse(text)
      notice(argv, folder)
      socket.end()
    })
  })
  server.on('error', () => undefined)
  server.listen(address)
  server.unref()
  if (server.listening) process.once('exit', () => rmSync(address, { force: true }))
  return server.listening
}

/** Tells the holder of this start. The answer is wanted at once, hence a process of its own. */
function tell(address: string): boolean {
  const message = JSON.stringify({ argv: process.argv, folder: process.cwd() })
  const script = `
    const socket = require('node:net').connect({ path: process.argv[1], allowHalfOpen: true })
    socket.on('connect', () => socket.end(process.argv[2]))
    socket.on('close', (failed) => process.exit(failed ? 1 : 0))
    socket.on('error', () => {})
    socket.resume()`
  return spawnSync(process.execPath, ['-e', script, address, message]).status === 0
}
