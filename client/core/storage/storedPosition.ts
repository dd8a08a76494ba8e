import { storedText } from './storedText'

/** CSS pixels from the upper left corner of the area in which something can be dragged. */
export interface Position {
  x: number
  y: number
}

interface Size {
  width: number
  height: number
}

/** Where the user has put something; what can't be read or isn't a position counts as none. */
export function storedPosition(key: string) {
  const stored = storedText(key)
  return {
    read(): Position | undefined {
      try {
        const { x, y } = JSON.parse(stored.read() ?? '{}')
        return Number.isFinite(x) && Number.isFinite(y) ? { x, y } : undefined
      } catch {
        return undefined
      }
    },
    write: ({ x, y }: Position): void => stored.write(JSON.stringify({ x, y })),
  }
}

/** The nearest place, in whole pixels, at which the thing lies within the area. */
export function placeWithin({ x, y }: Position, area: Size, thing: Size): Position {
  const within = (place: number, length: number) =>
    Math.min(Math.max(0, length), Math.max(0, Math.round(place)))
  return { x: within(x, area.width - thing.width), y: within(y, area.height - thing.height) }
}
