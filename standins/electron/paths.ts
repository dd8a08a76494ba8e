import { homedir, tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

const userDataArgument = '--user-data-dir='

const chosen = new Map<string, string>()

/** Folders below the user's own, as the three systems name them. */
const homeFolders: Record<string, string> = {
  documents: 'Documents',
  downloads: 'Downloads',
  pictures: 'Pictures',
  videos: process.platform === 'darwin' ? 'Movies' : 'Videos',
}

export function userDataFolder(): string {
  const argument = process.argv.find((text) => text.startsWith(userDataArgument))
  return (
    chosen.get('userData') ??
    (argument ? resolve(argument.slice(userDataArgument.length)) : join(homedir(), '.lumora-local'))
  )
}

/** Throws for a folder that the system can't name, as the framework does. */
export function getPath(name: string): string {
  const set = chosen.get(name)
  if (set) return set
  if (name === 'userData') return userDataFolder()
  if (name === 'logs') return join(userDataFolder(), 'logs')
  if (name === 'temp') return tmpdir()
  const folder = homeFolders[name]
  if (folder) return join(homedir(), folder)
  throw new Error(`Failed to get '${name}' path`)
}

export function setPath(name: string, path: string): void {
  chosen.set(name, path)
}
