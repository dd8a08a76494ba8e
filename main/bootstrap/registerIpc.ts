/*
 * Sets up the main process's side of its message channels, one group after another, in a single
 * call that keeps no state and returns nothing.
 */
import { imHostRelay } from '../ipc/ImHostRelay'
import { registerAppIpc } from '../ipc/registerAppIpc'
import { registerBridgeIpc } from '../ipc/registerBridgeIpc'
import { registerFloatingIpc } from '../ipc/registerFloatingIpc'
import { registerLogIpc } from '../ipc/registerLogIpc'
import { registerPermissionIpc } from '../ipc/registerPermissionIpc'
import { registerPreferencesIpc } from '../ipc/registerPreferencesIpc'
import { registerScreenRecordIpc } from '../ipc/registerScreenRecordIpc'
import { registerScreenshotIpc } from '../ipc/registerScreenshotIpc'
import { registerShortcutIpc } from '../ipc/registerShortcutIpc'
import { registerToolboxIpc } from '../ipc/registerToolboxIpc'
import { registerTrtcIpc } from '../ipc/registerTrtcIpc'
import { registerUpdateIpc } from '../ipc/registerUpdateIpc'
import { registerUserDataIpc } from '../ipc/registerUserDataIpc'
import { registerVoiceRecordIpc } from '../ipc/registerVoiceRecordIpc'
import { registerWindowIpc } from '../ipc/registerWindowIpc'

/** Every channel that pages may use. */
export function registerIpc(): void {
  // A page that invokes a channel without a handler gets a rejected promise from Electron, so a
  // new group has to be added to this list before pages can use it. Call the function once:
  // Electron throws when `ipcMain.handle` is used again for a channel that has a handler.
  registerAppIpc()
  registerBridgeIpc()
  registerFloatingIpc()
  registerLogIpc()
  registerPermissionIpc()
  registerPreferencesIpc()
  registerShortcutIpc()
  registerScreenRecordIpc()
  registerScreenshotIpc()
  registerToolboxIpc()
  registerTrtcIpc()
  registerUpdateIpc()
  registerUserDataIpc()
  registerVoiceRecordIpc()
  registerWindowIpc()
  // Registered through the shared relay object, not through a free function like the others.
  imHostRelay.register()
}
