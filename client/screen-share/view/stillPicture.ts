/**
 * Turns what an element shows into a JPEG at most 360 pixels wide. The canvas goes first, unless
 * it has no width or reads as black; then the video is tried, and null means that neither gave a
 * picture.
 */
const mostWidth = 360

function draw(picture: CanvasImageSource, width: number, height: number) {
  const canvas = document.createElement('canvas')
  // A very flat picture can round to a height of 0, and a canvas without area gives no image data.
  Object.assign(canvas, { width: Math.max(1, width), height: Math.max(1, height) })
  const context = canvas.getContext('2d')
  context?.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return { canvas, context }
}

function toJpeg(picture: CanvasImageSource, width: number, height: number): string {
  const scale = Math.min(1, mostWidth / width)
  const { canvas } = draw(picture, Math.round(width * scale), Math.round(height * scale))
  return canvas.toDataURL('image/jpeg', 0.5)
}

/** Some canvases can be drawn on, and read as black. */
function isBlack(picture: HTMLCanvasElement): boolean {
  const { data = [] } = draw(picture, 16, 16).context?.getImageData(0, 0, 16, 16) ?? {}
  const lumas: number[] = []
  for (let at = 0; at < data.length; at += 4) {
    const [red = 0, green = 0, blue = 0] = data.slice(at, at + 3)
    lumas.push((299 * red + 587 * green + 114 * blue) / 1000)
  }
  // Without pixels this is NaN, which fails the test below, so the canvas counts as not black.
  const mean = lumas.reduce((sum, luma) => sum + luma, 0) / lumas.length
  return Math.max(...lumas) - Math.min(...lumas) < 10 && mean < 16
}

/** What the engine shows in an element, small and as a JPEG data address. */
export function stillPicture(host: HTMLElement): string | null {
  const canvas = host.querySelector('canvas')
  const video = host.querySelector('video')
  try {
    if (canvas?.width && !isBlack(canvas)) return toJpeg(canvas, canvas.width, canvas.height)
    return video?.videoWidth ? toJpeg(video, video.videoWidth, video.videoHeight) : null
  } catch {
    // Reading a canvas throws when it holds cross-origin content.
    return null
  }
}
