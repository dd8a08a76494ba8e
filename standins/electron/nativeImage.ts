/*
 * Holds pictures as raw dots and converts them from and to PNG, JPEG and bitmaps. Within this
 * module the dots always begin with red; `swapRedAndBlue` translates at the border, for
 * `createFromBitmap` on the way in and `toBitmap` on the way out. Whatever can't be read becomes
 * an empty image instead of an error, so callers ask `isEmpty`.
 */
import { readFileSync } from 'node:fs'
import jpeg from 'jpeg-js'
import { PNG } from 'pngjs'

/** Red, green, blue and alpha of every dot, row by row. */
interface Picture {
  width: number
  height: number
  data: Uint8Array
}

export class NativeImage {
  constructor(readonly picture: Picture = { width: 0, height: 0, data: new Uint8Array() }) {}

  isEmpty = (): boolean => this.picture.width === 0

  getSize = () => ({ width: this.picture.width, height: this.picture.height })

  /** One missing side follows the picture's proportions. */
  resize({ width, height }: { width?: number; height?: number }): NativeImage {
    if (this.isEmpty()) return new NativeImage()
    // A missing side counts as 0, which lets `||` go on to the other side, and to 1 if both are
    // missing. For 400 by 300 with only a height of 150, the scale is 0.5 and the width 200.
    const scale = (width ?? 0) / this.picture.width || (height ?? 0) / this.picture.height || 1
    return new NativeImage(
      scaled(
        this.picture,
        Math.max(1, Math.round(width ?? this.picture.width * scale)),
        Math.max(1, Math.round(height ?? this.picture.height * scale)),
      ),
    )
  }

  toPNG(): Buffer {
    // An empty image gives no bytes at all, and no PNG header either.
    if (this.isEmpty()) return Buffer.alloc(0)
    const png = new PNG(this.getSize())
    png.data = Buffer.from(this.picture.data)
    return PNG.sync.write(png)
  }

  toDataURL = (): string => `data:image/png;base64,${this.toPNG().toString('base64')}`

  toBitmap = (): Buffer => Buffer.from(swapRedAndBlue(this.picture.data))

  setTemplateImage(_template: boolean): void {}
}

function createFromBuffer(buffer: Buffer): NativeImage {
  // For `undefined` the constructor's default steps in, which is the empty picture.
  return new NativeImage(decoded(buffer))
}

/** What is neither PNG nor JPEG becomes an empty image. */
function decoded(buffer: Buffer): Picture | undefined {
  // Each decoder throws for data of another kind, and the loop then tries the next.
  for (const decode of [PNG.sync.read, jpeg.decode]) {
    try {
      return decode(buffer)
    } catch {
      // It may be of the other kind.
    }
  }
  return undefined
}

export const nativeImage = {
  createFromBuffer,
  createFromBitmap: (buffer: Buffer, { width, height }: { width: number; height: number }) =>
    new NativeImage({ width, height, data: swapRedAndBlue(buffer) }),
  createFromPath(path: string): NativeImage {
    try {
      return createFromBuffer(readFileSync(path))
    } catch {
      // A file that is missing or can't be read is treated like one that holds no picture.
      return new NativeImage()
    }
  },
}

/** The framework's bitmaps begin with blue, pictures in files with red. */
function swapRedAndBlue(data: Uint8Array): Uint8Array {
  // Works on a copy, so the caller's bytes stay as they are. Green and alpha come over with it
  // unchanged.
  const swapped = new Uint8Array(data)
  for (let dot = 0; dot < swapped.length; dot += 4) {
    swapped[dot] = data[dot + 2] ?? 0
    swapped[dot + 2] = data[dot] ?? 0
  }
  return swapped
}

/** Every new dot is the average of the dots that it covers. */
function scaled(from: Picture, width: number, height: number): Picture {
  const data = new Uint8Array(width * height * 4)
  // Gives the old dots from `start` up to, but not including, the end. Five dots made into two are
  // split as 0 to 2 and 2 to 5. When a picture grows, the ranges would often be empty; the maximum
  // keeps at least one dot in each, so `dots` is never 0.
  const covered = (index: number, length: number, count: number) => {
    const start = Math.floor((index * length) / count)
    return [start, Math.max(start + 1, Math.floor(((index + 1) * length) / count))] as const
  }
  for (let y = 0; y < height; y++) {
    const [top, bottom] = covered(y, from.height, height)
    for (let x = 0; x < width; x++) {
      const [left, right] = covered(x, from.width, width)
      const dots = (right - left) * (bottom - top)
      for (let colour = 0; colour < 4; colour++) {
        let sum = 0
        for (let row = top; row < bottom; row++) {
          for (let column = left; column < right; column++) {
            sum += from.data[(row * from.width + column) * 4 + colour] ?? 0
          }
        }
        // The array of bytes drops the fraction of the average.
        data[(y * width + x) * 4 + colour] = sum / dots
      }
    }
  }
  return { width, height, data }
}
