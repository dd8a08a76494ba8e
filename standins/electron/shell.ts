import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { dirname } from 'node:path'
import type * as Electron from 'electron'
import { hasDisplay } from './chromium/chromium'
import { realPlatform, system } from './system'

const openers: Record<string, string> = { darwin: 'open', win32: 'explorer' }

/** Hands it to the system when somebody can see the result. */
function open(target: string): void {
  system.opened.push(target)
  if (!hasDisplay) return
  const opener = spawn(openers[realPlatform] ?? 'xdg-open', [target], {
    stdio: 'ignore',
    detached: true,
  })
  opener.on('error', (error) => console.error(`Nothing here opens ${target}: ${error.message}`))
  opener.unref()
}

export const shell: Pick<Electron.Shell, 'openExternal' | 'openPath' | 'showItemInFolder'> = {
  openExternal: async (address: string) => open(address),

  /** Resolves to the reason of a failure, which is empty when there is none. */
  async openPath(path: string): Promise<string> {
    if (!existsSync(path)) return 'The file does not exist'
    open(path)
    return ''
  },

  showItemInFolder: (path: string) => open(dirname(path)),
}
