import { createHash } from 'node:crypto'
import type { SdkImage, SdkSize } from '@/main/trtc/sdk/contract'
import type { Picture } from '../platform/realtime/protocol'
import { bandPlace, drawBand } from './movingBand'

export const frameBytes = ({ width, height }: SdkSize) => (width * height * 3) / 2

type Still = Pick<Picture, 'sourceId' | 'name' | 'width' | 'height'>
type Frame = Still & Pick<Picture, 'number'>

/** What a buffer shows already. */
const drawings = new WeakMap<Uint8Array, string>()

/**
 * Draws one frame of a moving test picture in 4:2:0: the colour tells the source, black and white
 * squares tell the frame's number. Only the band with what moves is drawn anew.
 */
export function drawTestPicture(bytes: Uint8Array, picture: Frame): void {
  const { sourceId, name, width, height, number } = picture
  const mask = nameMask(name, width, height)
  const of = `${sourceId} ${width} ${height} ${mask.length}`
  if (drawings.get(bytes) !== of) {
    drawStill(bytes, picture, mask)
    drawings.set(bytes, of)
  }
  drawBand(bytes, picture, number)
}

/** A frame that waits for its name. */
export async function drawWithName(picture: Still): Promise<Uint8Array> {
  const { name, width, height } = picture
  const bytes = new Uint8Array(frameBytes(picture))
  drawStill(bytes, picture, await drawName(name, width, Math.floor(height / 8)))
  return bytes
}

/** Draws what stays. */
function drawStill(bytes: Uint8Array, picture: Still, mask: Uint8Array): void {
  const { sourceId, width, height } = picture
  const luma = width * height
  const { side, top } = bandPlace(picture)
  bytes.fill(110, 0, luma)
  for (const [plane, tint] of tintsOf(sourceId).entries()) {
    const start = luma + (plane * luma) / 4
    bytes.fill(tint, start, start + luma / 4)
    // The band has no colour.
    const row = width / 2
    bytes.fill(128, start + (top / 2) * row, start + (top / 2 + side) * row)
  }
  const nameStart = (height >> 2) * width
  for (let at = 0; at < mask.length / 4; at++) {
    if ((mask[4 * at + 3] ?? 0) > 127) bytes[nameStart + at] = 235
  }
}

const tintsOf = (sourceId: string) =>
  [...createHash('sha1').update(sourceId).digest().subarray(0, 2)].map((byte) => 64 + byte / 2)

const masks = new Map<string, Uint8Array>()
const noMask = new Uint8Array()

/** The name's pixels, four bytes each; empty until they are drawn. */
function nameMask(name: string, width: number, height: number): Uint8Array {
  const key = `${name} ${width} ${height}`
  const mask = masks.get(key)
  if (name && !mask) {
    masks.set(key, noMask)
    drawName(name, width, Math.floor(height / 8)).then((pixels) => masks.set(key, pixels))
  }
  return mask ?? noMask
}

async function drawName(name: string, width: number, height: number): Promise<Uint8Array> {
  const { renderAsync } = await import('@resvg/resvg-js')
  const text = name.replace(/[<&]/g, (letter) => `&#${letter.charCodeAt(0)};`)
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><text x="50%" y="70%" font-size="${height / 2}" text-anchor="middle">${text}</text></svg>`
  return (await renderAsync(picture, { font: { loadSystemFonts: true } })).pixels
}

/** A small still in the same colour: red, green, blue and opacity of each pixel. */
export function stillPicture(sourceId: string, size: SdkSize): SdkImage {
  const { width, height } = size
  const frame = new Uint8Array(frameBytes(size))
  drawTestPicture(frame, { sourceId, name: '', ...size, number: 0b1010_0110 })
  const pixels = new Uint8ClampedArray(width * height * 4)
  for (let at = 0; at < width * height; at++) {
    const colour = (Math.floor(at / width) >> 1) * (width / 2) + ((at % width) >> 1)
    const y = frame[at] ?? 0
    const u = (frame[width * height + colour] ?? 0) - 128
    const v = (frame[(width * height * 5) / 4 + colour] ?? 0) - 128
    pixels.set([y + 1.402 * v, y - 0.344 * u - 0.714 * v, y + 1.772 * u, 255], at * 4)
  }
  return { ...size, buffer: new Uint8Array(pixels.buffer) }
}

/** A disc in the same colour. */
export function iconPicture(sourceId: string, size: SdkSize): SdkImage {
  const icon = stillPicture(sourceId, size)
  const { width, height, buffer } = icon
  for (let at = 0; at < width * height; at++) {
    const fromMiddle = Math.hypot((at % width) - width / 2, Math.floor(at / width) - height / 2)
    if (fromMiddle > width / 2) buffer?.fill(0, at * 4, at * 4 + 4)
  }
  return icon
}
