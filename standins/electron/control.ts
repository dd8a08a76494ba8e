import type { EventEmitter } from 'node:events'
import { BrowserWindow } from './browserWindow'
import { clipboardTypes } from './clipboard'
import { pressShortcut } from './globalShortcut'
import { clickNotification } from './notification'
import { powerMonitor } from './powerMonitor'
import { resizeScreen } from './screen'
import { system } from './system'
import { clickTray } from './tray'

/**
 * What a user and the system do around the windows, for tests to see and to do. Journeys, which run
 * beside the client, reach the same operations by `remoteControl`.
 */
export const control = {
  windows: () => BrowserWindow.getAllWindows().map(describeWindow),
  /** The system's own way to close a window, by its button or Alt+F4. */
  closeWindow: (id: number) => BrowserWindow.fromId(id)?.close(),
  /** For the pages that have no window on the screen, which drivers of browsers don't find. */
  runInPage: (id: number, code: string) =>
    BrowserWindow.fromId(id)?.webContents.executeJavaScript(code),
  /** Ends the process of a window's page, as a fault in Chromium would. */
  crashPage: (id: number) => BrowserWindow.fromId(id)?.webContents.forcefullyCrashRenderer(),

  /** The next file dialog is answered with this path, or cancelled. */
  answerDialog: (path: string | null) =>
    void system.dialogAnswers.push(path === null ? { canceled: true } : { path }),
  pressShortcut,
  resizeScreen,
  /** The user signs out of Windows. */
  endSession: () => endUnlessHeld(BrowserWindow.getAllWindows(), 'query-session-end'),
  /** The user shuts a Mac down. */
  shutDown: () => endUnlessHeld([powerMonitor], 'shutdown'),
  lockScreen: () => void powerMonitor.emit('lock-screen'),
  /** Another program gets hold of a key combination. */
  takeShortcut: (accelerator: string) => void system.takenShortcuts.add(accelerator),

  /** Captures of the display come without sound from now on. */
  loseSound: () => {
    system.hasSound = false
  },

  notifications: () => system.notifications,
  clickNotification,

  /** Clicks the icon, or the item of its menu with this label. */
  clickTray,

  /** Addresses, files and folders that were handed to the system. */
  opened: () => system.opened,
  clipboardTypes,
}

export type Control = typeof control

/** The system asks first, and ends the client at once when nobody objects. */
function endUnlessHeld(asked: EventEmitter[], question: string): void {
  let isHeld = false
  const preventDefault = () => {
    isHeld = true
  }
  for (const one of asked) one.emit(question, { preventDefault })
  if (!isHeld) process.exit()
}

const describeWindow = (window: BrowserWindow) => ({
  id: window.id,
  url: window.webContents.getURL(),
  bounds: window.getBounds(),
  visible: window.isVisible(),
  focused: window.isFocused(),
  minimized: window.isMinimized(),
  maximized: window.isMaximized(),
  ...window.traits,
})
