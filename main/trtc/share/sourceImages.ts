import { nativeImage } from 'electron'
import type { SdkImage } from '../sdk/contract'

const bytesPerDot = 4

interface ImageOptions {
  swapRedBlue?: boolean
  rejectSolidColor?: boolean
}

/** A picture of four bytes a dot as a PNG data URL; empty when it can't be made. */
export function bgraToPngDataUrl(image: SdkImage | undefined, options: ImageOptions = {}): string {
  const { buffer } = image ?? {}
  const width = toSide(image?.width)
  const height = toSide(image?.height)
  if (!buffer || !width || !height) return ''
  if (buffer.length >= width * height * bytesPerDot) return encode(buffer, width, height, options)

  // Some icons are smaller than they say; these are square, and always begin with red.
  const side = Math.floor(Math.sqrt(buffer.length / bytesPerDot))
  const isSquare = side > 0 && side * side * bytesPerDot === buffer.length
  return isSquare ? encode(buffer, side, side, { ...options, swapRedBlue: true }) : ''
}

export const toSide = (size: unknown): number => Math.max(0, Math.trunc(Number(size) || 0))

function encode(bytes: Uint8Array, width: number, height: number, options: ImageOptions): string {
  if (options.rejectSolidColor && isSolidColorImage(bytes, width, height)) return ''
  const dots = Buffer.from(bytes.subarray(0, width * height * bytesPerDot))
  if (options.swapRedBlue) {
    for (let dot = 0; dot < dots.length; dot += bytesPerDot) {
      const first = dots[dot] ?? 0
      dots[dot] = dots[dot + 2] ?? 0
      dots[dot + 2] = first
    }
  }
  try {
    return nativeImage.createFromBitmap(dots, { width, height }).toDataURL()
  } catch {
    return ''
  }
}

/** Looks at nine dots across the picture. */
export function isSolidColorImage(bytes: Uint8Array, width: number, height: number): boolean {
  const total = width * height * bytesPerDot
  if (total <= 16) return false
  const colors = Array.from({ length: 9 }, (_, index) => {
    const place = Math.floor(((index + 1) * total) / 10 / bytesPerDot) * bytesPerDot
    const start = Math.min(total - bytesPerDot, place)
    return bytes.subarray(start, start + 3).join()
  })
  return new Set(colors).size === 1
}
