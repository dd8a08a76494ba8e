/** Pixels of each side. */
export interface Insets {
  top: number
  right: number
  bottom: number
  left: number
}

export type Pixels = Pick<ImageData, 'width' | 'height' | 'data'>

export interface NinePatchMarks {
  /** What isn't stretched. */
  slice: Insets
  /** Where the text stands, if the picture says so. */
  padding?: Insets
  /** The outermost pixels hold marks alone; the insets count from inside of them. */
  bordered: boolean
}

/** Leaves something between two such insets. */
const clampInset = (inset: number, length: number) =>
  Math.max(1, Math.min(Math.floor((length - 1) / 2), Math.round(inset)))

/** For a picture that doesn't say what may be stretched. */
function usualSlice(width: number, height: number): Insets {
  const side = Math.min(width, height)
  const inset = clampInset(Math.max(8, side * 0.22), side)
  return { top: inset, right: inset, bottom: inset, left: inset }
}

const alphaAt = ({ data }: Pixels, place: number) => data[place * 4 + 3] ?? 0

function luminanceAt({ data }: Pixels, place: number): number {
  const [red = 0, green = 0, blue = 0] = [data[place * 4], data[place * 4 + 1], data[place * 4 + 2]]
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

const isMark = (pixels: Pixels, place: number) =>
  alphaAt(pixels, place) >= 128 && luminanceAt(pixels, place) <= 48

/** The outermost pixels of a side, without the corners. */
function borderOf({ width, height }: Pixels, side: keyof Insets): number[] {
  const isRow = side === 'top' || side === 'bottom'
  const start = { top: 0, left: 0, right: width - 1, bottom: width * (height - 1) }[side]
  const length = (isRow ? width : height) - 2
  return Array.from({ length }, (_, index) => start + (index + 1) * (isRow ? 1 : width))
}

/** How far the marks stand from both ends of their side. */
function insetsFrom(marks: boolean[], usual: [number, number]): [number, number] {
  const start = Math.max(1, marks.indexOf(true))
  const end = Math.max(1, marks.length - 1 - marks.lastIndexOf(true))
  if (marks.includes(true) && start + end < marks.length) return [start, end]
  return [clampInset(usual[0], marks.length), clampInset(usual[1], marks.length)]
}

/**
 * Reads a nine-patch picture. Dark marks in its outermost pixels say which part may be stretched (top
 * and left) and where the text stands (bottom and right). `isNamedSo` tells it from a plain picture
 * when there are none.
 */
export function readNinePatchMarks(pixels: Pixels, isNamedSo: boolean): NinePatchMarks {
  const { width, height } = pixels
  if (width < 4 || height < 4) return { slice: usualSlice(width, height), bordered: false }

  const marksOf = (side: keyof Insets) =>
    borderOf(pixels, side).map((place) => isMark(pixels, place))
  const isMarked = (marks: boolean[]) => marks.includes(true)
  const [above, beside] = [marksOf('top'), marksOf('left')]
  const usual = usualSlice(width - 2, height - 2)
  if (!isMarked(above) && !isMarked(beside)) {
    const bordered = isNamedSo || (isBlank(pixels, 'top') && isBlank(pixels, 'left'))
    return { slice: bordered ? usual : usualSlice(width, height), bordered }
  }

  const [left, right] = insetsFrom(above, [usual.left, usual.right])
  const [top, bottom] = insetsFrom(beside, [usual.top, usual.bottom])
  const slice = { top, right, bottom, left }
  const [below, opposite] = [marksOf('bottom'), marksOf('right')]
  if (!isMarked(below) && !isMarked(opposite)) return { slice, bordered: true }

  const [textLeft, textRight] = insetsFrom(below, [left, right])
  const [textTop, textBottom] = insetsFrom(opposite, [top, bottom])
  const padding = { top: textTop, right: textRight, bottom: textBottom, left: textLeft }
  return { slice, padding, bordered: true }
}

/** Room for marks that nobody has made. */
function isBlank(pixels: Pixels, side: 'top' | 'left'): boolean {
  const border = borderOf(pixels, side)
  const drawn = border.filter((place) => alphaAt(pixels, place) >= 16)
  return drawn.length < border.length * 0.2
}

/** The mean brightness of what can be seen inside the border, from 0 to 1. */
export function meanLuminance(pixels: Pixels): number | undefined {
  let sum = 0
  let count = 0
  for (let y = 1; y < pixels.height - 1; y++) {
    for (let x = 1; x < pixels.width - 1; x++) {
      const place = y * pixels.width + x
      if (alphaAt(pixels, place) < 128) continue
      sum += luminanceAt(pixels, place)
      count += 1
    }
  }
  return count ? sum / count / 255 : undefined
}
