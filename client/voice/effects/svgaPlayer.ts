import type { SvgaTextLayer } from './svgaDynamicLayers'
import { readSvga, type SvgaMovie, type SvgaSprite } from './svgaMovie'

type Picture = ImageBitmap | HTMLCanvasElement
type Context = CanvasRenderingContext2D
interface Size {
  width: number
  height: number
}

/** Makes a player that is ready to play. Fails when the file or one of its pictures is damaged. */
export async function createSvgaPlayer(url: string): Promise<SvgaPlayer> {
  const { body } = await fetch(url)
  const player = new SvgaPlayer(await readSvga(body as ReadableStream))
  try {
    await player.decodePictures()
    return player
  } catch (error) {
    player.destroy()
    throw error
  }
}

export type { SvgaPlayer }

/** Plays an animation once, by the clock. */
class SvgaPlayer {
  /** What is drawn for each image key. */
  private readonly pictures = new Map<string, Picture>()
  private canvas?: HTMLCanvasElement
  /** Where a sprite and its matte are put together. */
  private layers?: [Context, Context]
  private nextFrame = 0

  constructor(readonly movie: SvgaMovie) {}

  async decodePictures(): Promise<void> {
    const { sprites, mattes, images } = this.movie
    for (const key of new Set([...sprites, ...mattes.values()].map(({ imageKey }) => imageKey))) {
      const bytes = images.get(key.replace(/\.matte$/, ''))
      // One after the other: decoded all at once, they hold the page up.
      if (bytes) this.pictures.set(key, await createImageBitmap(new Blob([bytes])))
    }
  }

  /**
   * Fits the animation into the host, or gives it the host's full width. Resolves at its end, which
   * a minimised window never reaches: it gets no frames.
   */
  async play(host: HTMLElement, fit: 'host' | 'width'): Promise<void> {
    const { width, height, frameCount, frameRate } = this.movie
    const across = host.clientWidth / width
    const shown = fit === 'width' ? across : Math.min(across, host.clientHeight / height)
    // As sharp as the screen, within reason.
    const context = newCanvas(this.movie, Math.min(shown * devicePixelRatio, 2) || 1)
    this.canvas = context.canvas
    this.canvas.style = `width: 100%; height: ${fit === 'width' ? 'auto' : '100%'}; object-fit: contain`
    host.append(this.canvas)

    const started = performance.now()
    for (let frame = 0, drawn = -1; frame < frameCount; ) {
      if (frame !== drawn) this.draw(context, frame)
      drawn = frame
      await new Promise((resolve) => {
        this.nextFrame = requestAnimationFrame(resolve)
      })
      frame = Math.floor(((performance.now() - started) / 1000) * frameRate)
    }
  }

  destroy(): void {
    cancelAnimationFrame(this.nextFrame)
    this.canvas?.remove()
    for (const picture of this.pictures.values()) free(picture)
    this.pictures.clear()
  }

  replaceByText(line: SvgaTextLayer): void {
    this.repaint(line.imageKey, (context, { width, height }) => {
      const centred = line.alignFlag === 4
      const x = centred ? width / 2 : 0
      Object.assign(context, { font: line.font, textBaseline: 'middle', lineWidth: 2 })
      Object.assign(context, { fillStyle: line.textColor, strokeStyle: line.strokeColor })
      context.textAlign = centred ? 'center' : 'left'
      // What is still too wide is condensed.
      const text = cutText(context, line.text, 1.5 * width)
      context.strokeText(text, x, height / 2, width)
      context.fillText(text, x, height / 2, width)
    })
  }

  /** Without an image the place stays empty. */
  replaceByImage(imageKey: string, image?: HTMLImageElement, fit?: 'cover' | 'contain'): void {
    this.repaint(imageKey, (context, { width, height }) => {
      if (!image) return
      const scales = [width / image.naturalWidth, height / image.naturalHeight]
      const scale = fit === 'cover' ? Math.max(...scales) : Math.min(...scales)
      const [w, h] = [image.naturalWidth * scale, image.naturalHeight * scale]
      context.drawImage(image, (width - w) / 2, (height - h) / 2, w, h)
    })
  }

  /** In the size that the animation gives the picture. */
  private repaint(imageKey: string, paint: (context: Context, size: Size) => void): void {
    const sprite = this.movie.sprites.find((one) => one.imageKey === imageKey)
    const size = sprite?.frames.find(({ layout }) => layout.width > 0)?.layout
    if (!size) return
    const context = newCanvas(size, 2)
    paint(context, size)
    free(this.pictures.get(imageKey))
    this.pictures.set(imageKey, context.canvas)
  }

  private draw(context: Context, index: number): void {
    const { width, height, sprites, mattes } = this.movie
    context.clearRect(0, 0, width, height)
    for (const sprite of sprites.filter(({ frames }) => frames[index]?.alpha)) {
      const matte = mattes.get(sprite.matteKey)
      if (matte) this.drawMasked(context, sprite, matte, index)
      else this.drawSprite(context, sprite, index)
    }
  }

  private drawSprite(context: Context, { imageKey, frames }: SvgaSprite, index: number): void {
    const frame = frames[index]
    if (!frame?.alpha) return
    context.save()
    context.globalAlpha = frame.alpha
    context.transform(...frame.transform)
    if (frame.clip) context.clip(frame.clip)
    const picture = this.pictures.get(imageKey)
    if (picture) context.drawImage(picture, 0, 0, frame.layout.width, frame.layout.height)
    for (const { path, transform, style } of frame.shapes) {
      context.save()
      context.transform(...transform)
      Object.assign(context, style)
      context.fill(path)
      if (style.lineWidth > 0) context.stroke(path)
      context.restore()
    }
    context.restore()
  }

  private drawMasked(context: Context, sprite: SvgaSprite, matte: SvgaSprite, index: number): void {
    const { width, height } = this.movie
    const newLayer = () => newCanvas(this.movie, context.canvas.width / width)
    this.layers ??= [newLayer(), newLayer()]
    const [seen, mask] = this.layers
    for (const layer of [seen, mask]) {
      layer.clearRect(0, 0, width, height)
      this.drawSprite(layer, layer === seen ? sprite : matte, index)
    }
    seen.globalCompositeOperation = 'destination-in'
    seen.drawImage(mask.canvas, 0, 0, width, height)
    seen.globalCompositeOperation = 'source-over'
    context.drawImage(seen.canvas, 0, 0, width, height)
  }
}

function cutText(context: Context, text: string, width: number): string {
  const signs = [...text]
  while (signs.length > 1 && context.measureText(signs.join('')).width > width) {
    signs.splice(-2, 2, '…')
  }
  return signs.join('')
}

function free(picture?: Picture): void {
  if (picture instanceof ImageBitmap) picture.close()
}

/** It's drawn on in the given size, and holds so many times more pixels. */
function newCanvas({ width, height }: Size, sharpness: number): Context {
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(width * sharpness)
  canvas.height = Math.ceil(height * sharpness)
  const context = canvas.getContext('2d') as Context
  // Up to its very edges: a line that is only half cleared would keep something of every frame.
  context.scale(canvas.width / width, canvas.height / height)
  return context
}
