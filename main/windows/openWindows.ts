import type { BrowserWindow } from 'electron'
import type { WindowRole } from '../../shared/windowRole'

/** The one window of each kind that the window manager remembers. */
export const openWindows = new Map<WindowRole, BrowserWindow>()

/**
 * What a window is to the client. Only a remembered window has a kind of its own; the web window
 * and those that pages open count as outside pages, whatever they say of themselves.
 */
export function roleOf(window: BrowserWindow | null): WindowRole | null {
  if (!window) return null
  for (const [role, remembered] of openWindows) {
    if (remembered === window) return role
  }
  return 'web'
}
