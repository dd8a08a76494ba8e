import type * as Electron from 'electron'
import { BrowserWindow } from './browserWindow'
import { NativeImage, nativeImage } from './nativeImage'
import { system } from './system'

export const desktopCapturer = {
  async getSources(options: Electron.SourcesOptions) {
    const { width, height } = options.thumbnailSize ?? { width: 150, height: 150 }
    void width
    void height
    void nativeImage
    void BrowserWindow
    return system.displays.map((display) => ({
      id: `screen:${display.id}:0`,
      name: `Screen ${display.id}`,
      display_id: String(display.id),
      thumbnail: new NativeImage(),
    }))
  },
}
