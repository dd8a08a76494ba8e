import { desktopCapturer, type NativeImage, screen } from 'electron'

/** The whole picture of the display under the mouse pointer, dot for dot. */
export async function captureCurrentDisplay(): Promise<NativeImage> {
  const display = screen.getDisplayNearestPoint(screen.getCursorScreenPoint())
  const dots = (points: number) => Math.max(1, Math.round(points * (display.scaleFactor || 1)))
  const size = { width: dots(display.size.width), height: dots(display.size.height) }

  const sources = await desktopCapturer.getSources({
    types: ['screen'],
    thumbnailSize: size,
    fetchWindowIcons: false,
  })
  const source = sources.find(({ display_id }) => display_id === String(display.id)) ?? sources[0]
  if (!source || source.thumbnail.isEmpty()) {
    throw new Error('无法获取屏幕画面，请检查系统屏幕录制权限')
  }

  const { width, height } = source.thumbnail.getSize()
  if (width === size.width && height === size.height) return source.thumbnail
  return source.thumbnail.resize({ ...size, quality: 'best' })
}
