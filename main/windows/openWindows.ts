import type { BrowserWindow } from 'electron'
import type { WindowRole } from '@/shared/windowRole'

/** The main window that loads while the user signs in is nobody's until it's entered. */
type Place = WindowRole | 'preparedMain'

/** The one window of each kind that the client remembers. */
const openWindows = new Map<Place, BrowserWindow>()

let enter: (() => void) | undefined
let entry: Promise<void> | undefined

/** For the window that waits for its user: settles when it's entered. */
export const entryOf = (window: BrowserWindow | null): Promise<void> | undefined =>
  window && window === livingWindow('preparedMain') ? entry : undefined

/** The remembered window of this kind, as long as it lives. */
export function livingWindow(role: Place): BrowserWindow | null {
  const window = openWindows.get(role)
  return window && !window.isDestroyed() ? window : null
}

/**
 * Remembers a window until it closes. `onClosed` is not told when another window has taken its
 * place by then, nor when the client itself destroyed it.
 */
export function rememberWindow(role: Place, window: BrowserWindow, onClosed?: () => void): void {
  // By this it becomes the main window.
  if (openWindows.get('preparedMain') === window) {
    openWindows.delete('preparedMain')
    enter?.()
  }
  if (role === 'preparedMain') {
    entry = new Promise((resolve) => {
      enter = resolve
    })
  }
  openWindows.set(role, window)
  window.once('closed', () => {
    if (openWindows.get(role) !== window) return
    openWindows.delete(role)
    onClosed?.()
  })
}

/** Forgets the window, then ends it; no close notice of its page can stop that. */
export function destroyWindow(role: Place): void {
  const window = livingWindow(role)
  openWindows.delete(role)
  window?.destroy()
}

/**
 * What a window is to the client. Only a remembered window has a kind of its own; the web window
 * and those that pages open count as outside pages, whatever they say of themselves.
 */
export function roleOf(window: BrowserWindow | null): WindowRole | null {
  if (!window) return null
  for (const [role, remembered] of openWindows) {
    if (remembered === window) return role === 'preparedMain' ? null : role
  }
  return 'web'
}

/** Those that go once their page has said goodbye, and whether somebody asks for them meanwhile. */
const ending = new WeakMap<BrowserWindow, { isMissed: boolean }>()

/** Hides the window at once. Answers whether somebody wanted to see it before it was gone. */
export async function endWindow(window: BrowserWindow, farewell: Promise<void>): Promise<boolean> {
  const end = ending.get(window) ?? { isMissed: false }
  ending.set(window, end)
  window.hide()
  await farewell
  if (!window.isDestroyed()) window.destroy()
  return end.isMissed
}

/** A page takes its time to close. Answers how to learn whether somebody wanted the window then. */
export function watchEnd(window: BrowserWindow): () => boolean {
  const end = { isMissed: false }
  window.on('close', ({ defaultPrevented }) => defaultPrevented || ending.set(window, end))
  return () => end.isMissed
}

/** Brings a window before the user's eyes, wherever it was. False: it is about to go. */
export function presentWindow(window: BrowserWindow): boolean {
  const end = ending.get(window)
  if (end) {
    end.isMissed = true
    return false
  }
  if (window.isMinimized()) window.restore()
  window.show()
  window.focus()
  return true
}
