import { BrowserWindow } from 'electron'
import type { EventChannel } from '@/shared/ipc/channel'
import { roleOf } from '../windows/openWindows'

/** Sends to one window's page; false when the window or its page is gone. */
export function push<Payload>(
  window: BrowserWindow | null | undefined,
  channel: EventChannel<Payload>,
  ...payload: [Payload] extends [undefined] ? [] : [payload: Payload]
): boolean {
  if (!window || window.isDestroyed() || window.webContents.isDestroyed()) return false
  window.webContents.send(channel.name, ...payload)
  return true
}

/** Sends to every window that is open, the asking one included. One that waits for its user isn't. */
export function broadcast<Payload>(
  channel: EventChannel<Payload>,
  ...payload: [Payload] extends [undefined] ? [] : [payload: Payload]
): void {
  for (const window of BrowserWindow.getAllWindows()) {
    if (roleOf(window)) push(window, channel, ...payload)
  }
}
