import { type Position, placeWithin, storedPosition } from '@/client/core/storage/storedPosition'

const launcherWidth = 200

/** `overhang`: how far the area reaches beyond the page's right edge. */
export const defaultSelfOrderLauncherPosition = (
  areaWidth: number,
  width = launcherWidth,
  overhang = 0,
): Position => ({ x: Math.max(0, areaWidth - width - 16 - overhang), y: 184 })

export const clampSelfOrderLauncherPosition = (
  position: Position,
  areaWidth: number,
  areaHeight: number,
  width = launcherWidth,
  height = 0,
): Position => placeWithin(position, { width: areaWidth, height: areaHeight }, { width, height })

/** All clubs share it. */
export const { read: loadSelfOrderLauncherPosition, write: saveSelfOrderLauncherPosition } =
  storedPosition('lumora:club-self-order-launcher-position')
