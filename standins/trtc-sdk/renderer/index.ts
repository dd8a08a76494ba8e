import { type RendererFrame, toVideoFrame, VideoTrack } from './VideoTrack'

export type { RendererFrame }

/** The whole picture is seen, whatever the shape of the element around it. */
function fill(element: HTMLElement, picture: HTMLElement): void {
  Object.assign(picture.style, { display: 'block', width: '100%', height: '100%' })
  picture.style.objectFit = 'contain'
  element.append(picture)
}

/** Plays the frames as a video track. */
export class VideoRenderer {
  private readonly track = new VideoTrack()
  private readonly video = document.createElement('video')
  /** A frame that is written earlier is lost. */
  private readonly listening = new Promise((resolve) => {
    this.video.addEventListener('loadstart', resolve, { once: true })
  })

  constructor(_pixelFormat: number, element: HTMLElement) {
    this.video.muted = true
    this.video.srcObject = new MediaStream([this.track.media])
    fill(element, this.video)
  }

  async draw(frame: RendererFrame): Promise<void> {
    await this.listening
    // It stops whenever its element is moved within the page.
    if (this.video.paused) this.video.play().catch(() => undefined)
    await this.track.write(frame)
  }

  destroy(): void {
    this.track.media.stop()
    this.video.remove()
  }
}

/** Without a graphics card WebGL takes six times as long as the other two. */
export class Canvas3dRenderer {
  constructor(_pixelFormat: number, _element: HTMLElement) {
    throw new Error('This SDK draws without WebGL')
  }

  draw(_frame: RendererFrame): void {}

  destroy(): void {}
}

export class Canvas2dRenderer {
  private readonly canvas = document.createElement('canvas')
  private readonly context = this.canvas.getContext('2d')
  private image = new ImageData(1, 1)

  constructor(_pixelFormat: number, element: HTMLElement) {
    fill(element, this.canvas)
  }

  async draw(frame: RendererFrame): Promise<void> {
    const { width, height } = frame
    if (this.image.width !== width || this.image.height !== height) {
      this.image = new ImageData(width, height)
      Object.assign(this.canvas, { width, height })
    }
    const picture = toVideoFrame(frame)
    await picture.copyTo(this.image.data, { format: 'RGBA' })
    picture.close()
    this.context?.putImageData(this.image, 0, 0)
  }

  destroy(): void {
    this.canvas.remove()
  }
}
