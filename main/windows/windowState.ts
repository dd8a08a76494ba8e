/*
 * Reads a window's visibility, minimized flag and focus into one snapshot at call time.
 */
import type { BrowserWindow } from 'electron'
import type { WindowStateSnapshot } from '@/shared/ipc/WindowIpc'

export const windowState = (window: BrowserWindow): WindowStateSnapshot => ({
  visible: window.isVisible(),
  minimized: window.isMinimized(),
  active: window.isFocused(),
})
