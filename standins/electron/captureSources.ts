import { BrowserWindow } from './browserWindow'
import { type Display, system } from './system'

export interface CaptureSource {
  id: string
  name: string
  width: number
  height: number
  minimized?: boolean
  /** Set for a screen; all others are windows. */
  display?: Display
  window?: BrowserWindow
}

/** What can be captured; of other programs there are no real pictures. */
export function captureSources(): CaptureSource[] {
  const screens = system.displays.map((display, index) => ({
    id: `screen:${display.id}:0`,
    name: system.displays.length === 1 ? 'Entire screen' : `Screen ${index + 1}`,
    width: display.bounds.width,
    height: display.bounds.height,
    display,
  }))
  const windows = BrowserWindow.getAllWindows().filter((window) => window.isVisible())
  return [
    ...screens,
    ...windows.map((window) => {
      const { width, height } = window.getBounds()
      return { id: `window:${window.id}:0`, name: window.getTitle(), width, height, window }
    }),
    ...system.foreignWindows.map((window, index) => ({ id: `window:foreign:${index}`, ...window })),
  ]
}

// The stand-in of the realtime SDK is built apart, and must list the same.
Object.assign(globalThis, { lumoraCaptureSources: captureSources })
