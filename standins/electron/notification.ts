import { EventEmitter } from 'node:events'
import type * as Electron from 'electron'
import { system } from './system'

/** The one that was shown last, for a test to click. */
export let lastNotification: Notification | undefined

export class Notification extends EventEmitter {
  static isSupported = () => system.canNotify

  constructor(private readonly options: Electron.NotificationConstructorOptions = {}) {
    super()
  }

  show(): void {
    const { title = '', body = '' } = this.options
    system.notifications.push({ title, body })
    lastNotification = this
    this.emit('show', {})
  }

  close(): void {
    this.emit('close', {})
  }
}
