import {
  type Insets,
  meanLuminance,
  type NinePatchMarks,
  readNinePatchMarks,
} from './ninePatchMarks'
import { fetchRemoteBytes } from './remoteBytes'

/** A picture that can be drawn in any size: its corners keep theirs. */
export interface NinePatch extends Pick<NinePatchMarks, 'slice' | 'padding'> {
  image: ImageBitmap
  /** Its mean brightness, from 0 to 1. */
  luminance?: number
}

/** By address; nothing for a picture that can't be had. */
const loaded = new Map<string, Promise<NinePatch | undefined>>()

export function loadNinePatch(address: string): Promise<NinePatch | undefined> {
  const known = loaded.get(address)
  if (known) return known
  const loading = read(address).catch(() => undefined)
  loaded.set(address, loading)
  return loading
}

async function read(address: string): Promise<NinePatch> {
  const whole = await createImageBitmap(new Blob([await fetchRemoteBytes(address)]))
  const { width, height } = whole
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('无法读取点九图像素')
  context.drawImage(whole, 0, 0)
  const pixels = context.getImageData(0, 0, width, height)

  const isNamedSo = /\.9\.(png|webp)($|[?#])/i.test(address)
  const { bordered, ...insets } = readNinePatchMarks(pixels, isNamedSo)
  const luminance = meanLuminance(pixels)
  if (!bordered) return { ...insets, luminance, image: whole }
  const image = await createImageBitmap(whole, 1, 1, width - 2, height - 2)
  whole.close()
  return { ...insets, luminance, image }
}

export function clearNinePatchCache(): void {
  for (const loading of loaded.values()) void loading.then((one) => one?.image.close())
  loaded.clear()
}

/** Larger pictures are made for finer screens. */
function pictureScale({ width, height }: ImageBitmap): number {
  const side = Math.min(width, height)
  return side > 192 ? side / 56 : Math.max(1, Math.ceil(side / 64))
}

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value))

/** The room around the text, in CSS pixels. */
export function ninePatchContentPadding({ image, slice, padding }: NinePatch): Insets {
  const inset = (pixels: number) => clamp(Math.round(pixels / pictureScale(image)), 12, 24)
  if (padding) {
    const { top, right, bottom, left } = padding
    return { top: inset(top), right: inset(right), bottom: inset(bottom), left: inset(left) }
  }
  const { top, right, bottom, left } = slice
  const foot = inset(bottom * 0.7) + (bottom > top * 1.2 ? 4 : 0)
  return { top: inset(top * 0.7), right: inset(right * 0.7), bottom: foot, left: inset(left * 0.7) }
}

export const bubbleTextColorFor = (luminance: number): string =>
  luminance <= 0.5 ? '#FFFFFF' : '#000000'

/** Start and length of one part of a side, in the picture and where it's drawn. */
type Span = [from: number, fromLength: number, to: number, toLength: number]

/** Only the middle is stretched. A box too small for both corners gets the whole side. */
function spansOf(length: number, start: number, end: number, box: number, zoom: number): Span[] {
  const [first, last] = [Math.round(start * zoom), Math.round(end * zoom)]
  if (first + last > box) return [[0, length, 0, box]]
  return [
    [0, start, 0, first],
    [start, length - start - end, first, box - first - last],
    [length - end, end, box - last, last],
  ]
}

/** Fills the canvas. It counts in the screen's own pixels, `pixelRatio` to one of CSS. */
export function drawNinePatch(
  { image, slice }: NinePatch,
  canvas: HTMLCanvasElement,
  pixelRatio: number,
): void {
  const context = canvas.getContext('2d')
  if (!context) return
  const { width, height } = canvas
  const zoom = pixelRatio / pictureScale(image)
  context.clearRect(0, 0, width, height)
  context.imageSmoothingQuality = 'high'
  for (const [y, rowHeight, top, drawnHeight] of spansOf(
    image.height,
    slice.top,
    slice.bottom,
    height,
    zoom,
  )) {
    for (const [x, columnWidth, left, drawnWidth] of spansOf(
      image.width,
      slice.left,
      slice.right,
      width,
      zoom,
    )) {
      context.drawImage(image, x, y, columnWidth, rowHeight, left, top, drawnWidth, drawnHeight)
    }
  }
}
