/*
 * Records notifications instead of showing them. `show` adds the text to `system.notifications`
 * and remembers the instance, which `clickNotification` then clicks.
 */
import { EventEmitter } from 'node:events'
import type * as Electron from 'electron'
import { system } from './system'

let last: Notification | undefined

export class Notification extends EventEmitter {
  static isSupported = () => true

  constructor(private readonly options: Electron.NotificationConstructorOptions = {}) {
    super()
  }

  show(): void {
    // Windows wants to know whose it is.
    if (process.platform === 'win32' && !system.userModelId) {
      // A failed notification isn't recorded, so a click still goes to the one before it.
      this.emit('failed', {}, 'Nobody has set the AppUserModelID')
      return
    }
    const { title = '', body = '' } = this.options
    system.notifications.push({ title, body })
    last = this
    this.emit('show', {})
  }

  close(): void {
    this.emit('close', {})
  }
}

/** Clicks the notification that was shown last. */
export const clickNotification = () => last?.emit('click', {}) ?? false
