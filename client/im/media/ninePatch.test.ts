/*
 * Checks how the marks on a picture's border become slices and padding, and how those become the
 * room around a text. The pictures are drawn in memory as raw pixels, so no image has to be
 * decoded. `sides` turns insets into a list in the order top, right, bottom, left.
 */
import { expect, test } from 'vitest'
import { ninePatchContentPadding } from './ninePatch'
import { type Pixels, readNinePatchMarks } from './ninePatchMarks'

type Run = [x: number, y: number, width: number, height: number]

/** White, with black runs. */
function pictureOf(width: number, height: number, ...runs: Run[]): Pixels {
  // Filling with 255 gives opaque white. A run clears only the three colour bytes of a pixel and
  // leaves its alpha.
  const data = new Uint8ClampedArray(width * height * 4).fill(255)
  for (const [left, top, runWidth, runHeight] of runs) {
    for (let y = top; y < top + runHeight; y++) {
      for (let x = left; x < left + runWidth; x++)
        data.fill(0, 4 * (y * width + x), 4 * (y * width + x) + 3)
    }
  }
  return { width, height, data }
}

const sides = ({
  top,
  right,
  bottom,
  left,
}: Record<'top' | 'right' | 'bottom' | 'left', number>) => [top, right, bottom, left]
/**
 * Covers x from 30 to 70. Without the border of one pixel that leaves 29 on the left and 28 on the
 * right of a picture 100 wide.
 */
const above: Run = [30, 0, 41, 1]
const beside: Run = [0, 20, 1, 21]

test.each([
  ['marks', pictureOf(100, 60, above, beside), false, true, [19, 28, 18, 29]],
  ['one mark', pictureOf(100, 60, above), false, true, [13, 28, 13, 29]],
  [
    'marks over the whole side',
    pictureOf(100, 60, [1, 0, 98, 1], beside),
    false,
    true,
    [19, 1, 18, 1],
  ],
  ['no marks', pictureOf(100, 60), false, false, [13, 13, 13, 13]],
  ['no marks, but such a name', pictureOf(100, 60), true, true, [13, 13, 13, 13]],
  ['too little to mark', pictureOf(3, 3, [1, 0, 1, 1]), true, false, [1, 1, 1, 1]],
])('a picture with %s', (_, pixels, isNamedSo, bordered, slice) => {
  const read = readNinePatchMarks(pixels, isNamedSo)
  expect(read.bordered).toBe(bordered)
  expect(sides(read.slice)).toEqual(slice)
})

test('marks below and at the right say where the text stands', () => {
  const text = pictureOf(100, 60, above, beside, [20, 59, 61, 1])
  const { padding } = readNinePatchMarks(text, false)
  expect(padding && sides(padding)).toEqual([19, 18, 18, 19])
})

const image = { width: 60, height: 60 } as ImageBitmap
const slice = { top: 20, right: 40, bottom: 30, left: 3 }
// With a scale of 1, the first row takes 0.7 of each slice, held between 12 and 24: 20 gives 14,
// 40 gives 24 and 3 gives 12. The bottom gives 21 plus 4, as 30 is more than 1.2 × 20. The last
// picture has a scale of 2, so a padding of 40 becomes 20.
test.each([
  [{ image, slice }, [14, 24, 25, 12]],
  [{ image, slice: { ...slice, bottom: 60 } }, [14, 24, 28, 12]],
  [{ image, slice, padding: { top: 5, right: 16, bottom: 90, left: 20 } }, [12, 16, 24, 20]],
  [{ image: { width: 120, height: 100 } as ImageBitmap, slice, padding: slice }, [12, 20, 15, 12]],
])('text keeps a distance that suits it', (skin, padding) => {
  expect(sides(ninePatchContentPadding(skin))).toEqual(padding)
})
