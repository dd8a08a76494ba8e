import { type Position, placeWithin, storedPosition } from '@/client/core/storage/storedPosition'

/** Where the launcher of the grab-order centre stands in the window. */
type GrabLauncherPosition = Position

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

export const clampGrabLauncherPosition = (
  position: GrabLauncherPosition,
  width: number,
  height: number,
  size = launcherSize,
): GrabLauncherPosition => placeWithin(position, { width, height }, { width: size, height: size })

export const { read: loadGrabLauncherPosition, write: saveGrabLauncherPosition } = storedPosition(
  'lumora:talent-grab-launcher-position',
)
