import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { bgraToPngDataUrl } from './sourceImages'

const red = [255, 0, 0, 255]
const blue = [0, 0, 255, 255]

const picture = (width: number, height: number, dots: number[][]) => ({
  width,
  height,
  buffer: Uint8Array.from(dots.flat()),
})
const plain = (width: number, height: number, dots: number) =>
  picture(width, height, Array(dots).fill(red))

function decode(url: string) {
  const { width, height, data } = PNG.sync.read(Buffer.from(url.split(',')[1] ?? '', 'base64'))
  return { width, height, first: [...data.subarray(0, 4)] }
}

test('a red thumbnail is red on the page', () => {
  const url = bgraToPngDataUrl(picture(2, 1, [red, blue]), { swapRedBlue: true })
  expect(decode(url)).toEqual({ width: 2, height: 1, first: red })
})

test('a thumbnail that is smaller than it says is a square', () => {
  expect(decode(bgraToPngDataUrl(plain(320, 180, 32 * 32)))).toEqual({
    width: 32,
    height: 32,
    first: red,
  })
})

test.each<[string, Parameters<typeof bgraToPngDataUrl>]>([
  ['nothing', [undefined]],
  ['no size', [plain(0, 180, 4)]],
  ['bytes that are no square', [plain(320, 180, 1025)]],
  ['an icon of one colour', [plain(32, 32, 1024), { rejectSolidColor: true }]],
])('%s gives no picture', (_case, values) => {
  expect(bgraToPngDataUrl(...values)).toBe('')
})

test('a tiny icon may have one colour', () => {
  expect(bgraToPngDataUrl(plain(2, 2, 4), { rejectSolidColor: true })).not.toBe('')
})
