import { storedText } from '@/client/core/storage/storedText'

/** Where the launcher of the grab-order centre stands: CSS pixels from the window's top left. */
export interface GrabLauncherPosition {
  x: number
  y: number
}

const storedPosition = storedText('lumora:talent-grab-launcher-position')
const launcherSize = 56

export const defaultGrabLauncherPosition = (
  windowWidth: number,
  windowHeight: number,
  withToolbar: boolean,
  size = launcherSize,
): GrabLauncherPosition => ({
  x: Math.max(0, windowWidth - size - (withToolbar ? 112 : 24)),
  y: Math.max(0, windowHeight - size - 64),
})

export function clampGrabLauncherPosition(
  { x, y }: GrabLauncherPosition,
  windowWidth: number,
  windowHeight: number,
  size = launcherSize,
): GrabLauncherPosition {
  const within = (place: number, length: number) =>
    Math.min(Math.max(0, length - size), Math.max(0, Math.round(place)))
  return { x: within(x, windowWidth), y: within(y, windowHeight) }
}

/** What can't be read or isn't a position counts as none. */
export function loadGrabLauncherPosition(): GrabLauncherPosition | undefined {
  try {
    const { x, y } = JSON.parse(storedPosition.read() ?? '{}')
    return Number.isFinite(x) && Number.isFinite(y) ? { x, y } : undefined
  } catch {
    return undefined
  }
}

export const saveGrabLauncherPosition = ({ x, y }: GrabLauncherPosition): void =>
  storedPosition.write(JSON.stringify({ x, y }))
