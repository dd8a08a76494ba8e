/*
 * Turns the SDK's listing of windows and screens into a lookup by id, and into the form that pages
 * show. A page asks for the list, sends back one of its ids, and find() then gives the SDK's own
 * entry that a capture needs. The id of what is shared is kept beside the entries and set from
 * outside, so a new listing does not change it.
 */
import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { ScreenCaptureSource } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'
import type { CaptureSourceEntry, SdkInstance } from '../sdk/contract'
import { bgraToPngDataUrl, toSide } from './sourceImages'

const thumbnailSize = { width: 320, height: 180 }
const iconSize = { width: 32, height: 32 }

/** By the SDK's number of each kind. */
const kinds = [
  { type: 'window', name: '窗口' },
  { type: 'screen', name: '显示器' },
] as const

/** The same on every instance, so that a page's choice counts in a sub room too. */
export const captureSourceKey = (type: number, sourceId: string): string =>
  `${type}:${sourceId.trim()}`

/** The windows and screens that one SDK instance can share, as it listed them last. */
export class CaptureSources {
  /**
   * Replaced as a whole by each listing, so a window that has closed is no longer found
   * afterwards.
   */
  #entries = new Map<string, CaptureSourceEntry>()
  /** What is shared, or was last. */
  sharedId: string | null = null

  list(cloud: SdkInstance): Map<string, CaptureSourceEntry> {
    const entries = cloud.listCaptureSources?.(thumbnailSize, iconSize) ?? []
    // A type without a place in `kinds` is dropped, and so is an id that is blank after trimming.
    // Type 1 with id ' 7 ' is kept as '1:7'.
    const shareable = entries.filter(({ type, sourceId }) => kinds[type] && sourceId.trim())
    this.#entries = new Map(
      shareable.map((entry) => [captureSourceKey(entry.type, entry.sourceId), entry]),
    )
    return this.#entries
  }

  find(id: string | null): CaptureSourceEntry | undefined {
    // Each key contains a colon, so the empty string that stands in for null finds nothing.
    return this.#entries.get(id ?? '')
  }

  get shared(): CaptureSourceEntry | undefined {
    return this.find(this.sharedId)
  }

  forget(): void {
    this.#entries.clear()
    this.sharedId = null
  }

  getScreenCaptureSources(
    ensureCloud: () => SdkInstance,
  ): CommandResult & { sources: ScreenCaptureSource[] } {
    try {
      const cloud = ensureCloud()
      // list() would take a missing method for an empty listing and wipe the known entries, so
      // this has to throw first.
      if (!cloud.listCaptureSources) throw new Error('当前 TRTC SDK 不支持屏幕源枚举')
      return { success: true, sources: [...this.list(cloud)].map(toScreenCaptureSource) }
    } catch (error) {
      return { success: false, sources: [], error: errorText(error) }
    }
  }
}

function toScreenCaptureSource([id, entry]: [string, CaptureSourceEntry]): ScreenCaptureSource {
  const { type, name } = kinds[entry.type] ?? kinds[0]
  return {
    id,
    type,
    name: entry.sourceName?.trim() || name,
    thumbnailDataUrl: bgraToPngDataUrl(entry.thumbBGRA, { swapRedBlue: true }),
    iconDataUrl: bgraToPngDataUrl(entry.iconBGRA, { swapRedBlue: true, rejectSolidColor: true }),
    isMinimized: entry.isMinimizeWindow === true,
    width: toSide(entry.width),
    height: toSide(entry.height),
    isMainScreen: entry.isMainScreen === true,
  }
}
