import type { CaptureSourceEntry, SdkSize } from '@/main/trtc/sdk/contract'
import type { CaptureSource } from '../electron/captureSources'
import { iconPicture, stillPicture } from './testPicture'

declare global {
  /** Published by the framework's stand-in, for this module is built apart from it. */
  var lumoraCaptureSources: (() => CaptureSource[]) | undefined
}

/** What there is to share without that stand-in. */
const few: CaptureSource[] = [
  { id: 'screen:1:0', name: 'Entire screen', width: 1920, height: 1080 },
  { id: 'window:1:0', name: '记事本', width: 1280, height: 800 },
]

export const listSources = (thumbnail: SdkSize, icon: SdkSize): CaptureSourceEntry[] =>
  (globalThis.lumoraCaptureSources?.() ?? few).map((source, index) => {
    const { id, name, width, height, minimized = false } = source
    const isScreen = id.startsWith('screen:')
    return {
      sourceId: id,
      type: isScreen ? 1 : 0,
      sourceName: name,
      width,
      height,
      isMainScreen: index === 0,
      isMinimizeWindow: minimized,
      thumbBGRA: stillPicture(id, fittedInto(source, thumbnail)),
      ...(!isScreen && { iconBGRA: iconPicture(id, icon) }),
    }
  })

/** As large as fits, never larger than it is, with even sides. */
export function fittedInto({ width, height }: SdkSize, box: SdkSize): SdkSize {
  const scale = Math.min(1, box.width / width, box.height / height)
  const even = (side: number) => Math.max(2, Math.round((side * scale) / 2) * 2)
  return { width: even(width), height: even(height) }
}
