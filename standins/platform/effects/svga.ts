import { deflateSync } from 'node:zlib'

/** How a sprite stands in one frame; the matrix as a canvas takes it. */
export interface SvgaFrame {
  alpha: number
  matrix: readonly [a: number, b: number, c: number, d: number, x: number, y: number]
}

export interface SvgaMovie {
  width: number
  height: number
  frameRate: number
  frameCount: number
  images: Map<string, Uint8Array>
  sprites: {
    imageKey: string
    width: number
    height: number
    /** A path that cuts the picture. */
    clip?: string
    /** The name of a sprite that masks this one; it ends in ".matte". */
    matteKey?: string
    frames: SvgaFrame[]
  }[]
}

/** Writes an SVGA file: one protobuf message, compressed with zlib. */
export const writeSvga = (movie: SvgaMovie): Buffer =>
  deflateSync(
    Buffer.concat([
      bytes(1, '2.0.0'),
      bytes(
        2,
        floats(movie.width, movie.height),
        integer(3, movie.frameRate),
        integer(4, movie.frameCount),
      ),
      ...[...movie.images].map(([key, image]) => bytes(3, bytes(1, key), bytes(2, image))),
      ...movie.sprites.map(({ imageKey, matteKey = '', width, height, clip, frames }) => {
        const layout = bytes(2, floats(0, 0, width, height))
        const cut = clip ? bytes(4, clip) : ''
        const written = frames.map(({ alpha, matrix }) =>
          bytes(2, floats(alpha), layout, bytes(3, floats(...matrix)), cut),
        )
        return bytes(4, bytes(1, imageKey), ...written, bytes(3, matteKey))
      }),
    ]),
  )

const varint = (value: number): number[] =>
  value < 128 ? [value] : [(value % 128) + 128, ...varint(Math.floor(value / 128))]

const integer = (field: number, value: number) => Buffer.from([field * 8, ...varint(value)])

/** A text, a file, or a message of several fields. */
const bytes = (field: number, ...contents: (string | Uint8Array)[]) => {
  const body = Buffer.concat(contents.map((content) => Buffer.from(content)))
  return Buffer.concat([Buffer.from([field * 8 + 2, ...varint(body.length)]), body])
}

/** Fields 1, 2, 3 and so on. */
const floats = (...values: number[]) => {
  const written = Buffer.alloc(5 * values.length)
  for (const [place, value] of values.entries()) {
    written.writeUInt8((place + 1) * 8 + 5, 5 * place)
    written.writeFloatLE(value, 5 * place + 1)
  }
  return written
}
