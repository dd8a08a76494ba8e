import type * as Electron from 'electron'
import { BrowserWindow } from './browserWindow'
import { NativeImage, nativeImage } from './nativeImage'
import { type Display, system } from './system'

type Source = Electron.DesktopCapturerSource

/** A screen shows the client's own windows on an empty desktop; other programs are not to be seen. */
export const desktopCapturer: Pick<Electron.DesktopCapturer, 'getSources'> = {
  async getSources({ types, thumbnailSize = { width: 150, height: 150 } }) {
    const wantsPictures = thumbnailSize.width > 0 && thumbnailSize.height > 0
    const windows = BrowserWindow.getAllWindows().filter((window) => window.isVisible())
    const photographs = await Promise.all(
      windows.map((window) => (wantsPictures ? photograph(window) : new NativeImage())),
    )
    const source = (id: string, name: string, picture: NativeImage, display_id = '') =>
      ({ id, name, display_id, thumbnail: fitted(picture, thumbnailSize) }) as unknown as Source
    const screens = system.displays.map((display, index) => {
      const name = system.displays.length === 1 ? 'Entire screen' : `Screen ${index + 1}`
      const picture = wantsPictures ? picturesOn(display, windows, photographs) : new NativeImage()
      return source(`screen:${display.id}:0`, name, picture, String(display.id))
    })
    const others = windows.map((window, index) =>
      source(`window:${window.id}:0`, window.getTitle(), photographs[index] as NativeImage),
    )
    return [
      ...(types.includes('screen') ? screens : []),
      ...(types.includes('window') ? others : []),
    ]
  },
}

async function photograph({ webContents }: BrowserWindow): Promise<NativeImage> {
  const page = await webContents.page
  const { data } = await page.send<{ data: string }>('Page.captureScreenshot')
  return nativeImage.createFromBuffer(Buffer.from(data, 'base64'))
}

function picturesOn(
  { bounds }: Display,
  windows: BrowserWindow[],
  photographs: NativeImage[],
): NativeImage {
  const { width, height } = bounds
  const desktop = Buffer.alloc(width * height * 4, 0xff)
  windows.forEach((window, index) => {
    const { picture } = photographs[index] as NativeImage
    const left = window.getBounds().x - bounds.x
    const top = window.getBounds().y - bounds.y
    const from = Math.max(0, -left)
    const to = Math.min(picture.width, width - left)
    for (let row = Math.max(0, -top); row < Math.min(picture.height, height - top); row++) {
      if (from >= to) break
      const start = row * picture.width
      const line = picture.data.subarray((start + from) * 4, (start + to) * 4)
      desktop.set(line, ((row + top) * width + left + from) * 4)
    }
  })
  return new NativeImage({ width, height, data: desktop })
}

/** As large as the asked size allows, in the picture's own proportions. */
function fitted(picture: NativeImage, size: Electron.Size): NativeImage {
  if (picture.isEmpty()) return picture
  const { width, height } = picture.getSize()
  const scale = Math.min(size.width / width, size.height / height)
  return scale === 1 ? picture : picture.resize({ width: width * scale, height: height * scale })
}
