/*
 * Lists the displays and windows that `captureSources` finds, each with a thumbnail. `getSources`
 * first photographs the page of every window among the sources. A window's source then uses its
 * own photograph, while a display's source is painted by `picturesOn` from all of them. Either
 * picture is shrunk or enlarged by `fitted` before it's returned.
 */
import type * as Electron from 'electron'
import type { BrowserWindow } from './browserWindow'
import { captureSources } from './captureSources'
import { NativeImage, nativeImage } from './nativeImage'
import type { Display } from './system'

type Source = Electron.DesktopCapturerSource

/** A screen shows the client's own windows on an empty desktop. */
export const desktopCapturer: Pick<Electron.DesktopCapturer, 'getSources'> = {
  async getSources({ types, thumbnailSize = { width: 150, height: 150 } }) {
    // A thumbnail size with a zero side asks for names and ids alone. No page is photographed
    // then, and each thumbnail is an empty image.
    const wantsPictures = thumbnailSize.width > 0 && thumbnailSize.height > 0
    const sources = captureSources()
    const photographs = new Map<BrowserWindow, NativeImage>()
    if (wantsPictures) {
      // The windows are photographed even if only screens are asked for, since a screen's picture
      // is put together from them.
      const windows = sources.flatMap(({ window }) => window ?? [])
      const taken = await Promise.all(windows.map(photograph))
      // `Promise.all` keeps the order of its input, so the same index pairs a window with its
      // photograph.
      windows.forEach((window, index) => void photographs.set(window, taken[index] as NativeImage))
    }
    return sources
      .filter(({ display }) => types.includes(display ? 'screen' : 'window'))
      .map(({ id, name, display, window }) => {
        const picture =
          display && wantsPictures
            ? picturesOn(display, photographs)
            : ((window && photographs.get(window)) ?? new NativeImage())
        const thumbnail = fitted(picture, thumbnailSize)
        return { id, name, display_id: String(display?.id ?? ''), thumbnail } as unknown as Source
      })
  },
}

async function photograph({ webContents }: BrowserWindow): Promise<NativeImage> {
  const page = await webContents.page
  const { data } = await page.send<{ data: string }>('Page.captureScreenshot')
  return nativeImage.createFromBuffer(Buffer.from(data, 'base64'))
}

function picturesOn(
  { bounds }: Display,
  photographs: Map<BrowserWindow, NativeImage>,
): NativeImage {
  const { width, height } = bounds
  const desktop = Buffer.alloc(width * height * 4, 0xff)
  // Later windows are painted over earlier ones, so the order of the sources decides which is in
  // front where two overlap.
  for (const [window, { picture }] of photographs) {
    const left = window.getBounds().x - bounds.x
    const top = window.getBounds().y - bounds.y
    // Only the columns that lie on the display are copied. For a display 1000 wide and a window
    // 400 wide that begins 50 left of it, `left` is -50, `from` 50 and `to` 400, so columns 50 to
    // 399 land at 0 to 349.
    const from = Math.max(0, -left)
    const to = Math.min(picture.width, width - left)
    for (let row = Math.max(0, -top); row < Math.min(picture.height, height - top); row++) {
      // A window wholly beside the display has no columns to copy. Going on could give `subarray`
      // a negative end, which counts from the back of the picture.
      if (from >= to) break
      const start = row * picture.width
      const line = picture.data.subarray((start + from) * 4, (start + to) * 4)
      desktop.set(line, ((row + top) * width + left + from) * 4)
    }
  }
  return new NativeImage({ width, height, data: desktop })
}

/** As large as the asked size allows, in the picture's own proportions. */
function fitted(picture: NativeImage, size: Electron.Size): NativeImage {
  // An empty picture has no sides to divide by.
  if (picture.isEmpty()) return picture
  const { width, height } = picture.getSize()
  const scale = Math.min(size.width / width, size.height / height)
  return scale === 1 ? picture : picture.resize({ width: width * scale, height: height * scale })
}
