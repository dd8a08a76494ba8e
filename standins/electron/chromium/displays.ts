/*
 * Replaces the displays in system with the screens that Chromium reports, asked for once through
 * the first page that is passed in.
 */
import { system } from '../system'
import { hasDisplay } from './chromium'
import type { Target } from './targets'

interface ScreenInfo {
  id: string
  left: number
  top: number
  width: number
  height: number
  availLeft: number
  availTop: number
  availWidth: number
  availHeight: number
  devicePixelRatio: number
  isPrimary: boolean
}

/**
 * Without a display there is nothing to ask, so system.displays stays as it is.
 */
let known = !hasDisplay

/** Chromium tells of the real screens only through a page; true when they have just become known. */
export async function learnDisplays(page: Target): Promise<boolean> {
  if (known) return false
  // Set before the wait, so a second page that calls meanwhile gets false and doesn't ask again.
  known = true
  const { screenInfos } = await page.send<{ screenInfos: ScreenInfo[] }>('Emulation.getScreenInfos')
  // The primary screen comes first; the others keep their order, as the sort is stable.
  system.displays = screenInfos
    .sort((one, other) => Number(other.isPrimary) - Number(one.isPrimary))
    .map((screen) => ({
      id: Number(screen.id),
      scaleFactor: screen.devicePixelRatio,
      bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
      workArea: {
        x: screen.availLeft,
        y: screen.availTop,
        width: screen.availWidth,
        height: screen.availHeight,
      },
    }))
  return true
}
