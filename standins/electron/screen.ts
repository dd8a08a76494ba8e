/*
 * Answers questions about displays from the list in system, which tests can replace. The list is
 * read anew on each query, so a change shows at once, and queries for displays throw until the app
 * is ready. Matching a rectangle comes down to finding the display nearest to its centre.
 */
import { EventEmitter } from 'node:events'
import type * as Electron from 'electron'
import { app } from './app'
import { type Display, system } from './system'

type Point = Electron.Point
type Rectangle = Electron.Rectangle

const described = (display: Display) =>
  ({
    ...display,
    size: { width: display.bounds.width, height: display.bounds.height },
    workAreaSize: { width: display.workArea.width, height: display.workArea.height },
    label: `Screen ${display.id}`,
    rotation: 0,
  }) as Electron.Display

function allDisplays(): Electron.Display[] {
  if (!app.isReady()) {
    throw new Error("The 'screen' module can't be used before the app 'ready' event")
  }
  return system.displays.map(described)
}

/** How far a point lies outside a rectangle. */
function distance({ x, y }: Point, { bounds }: { bounds: Rectangle }): number {
  // The last pixel inside is start + length - 1. With start 0 and length 1920, 1919 gives 0 and
  // 1925 gives 6.
  const beside = (value: number, start: number, length: number) =>
    Math.max(start - value, 0, value - (start + length - 1))
  return Math.hypot(beside(x, bounds.x, bounds.width), beside(y, bounds.y, bounds.height))
}

function getDisplayNearestPoint(point: Point): Electron.Display {
  const [first, ...others] = allDisplays() as [Electron.Display]
  // The strict comparison keeps the earlier display on a tie, so the primary one wins where
  // displays are equally near.
  return others.reduce(
    (nearest, display) => (distance(point, display) < distance(point, nearest) ? display : nearest),
    first,
  )
}

const places: Pick<
  Electron.Screen,
  | 'getAllDisplays'
  | 'getCursorScreenPoint'
  | 'getDisplayMatching'
  | 'getDisplayNearestPoint'
  | 'getPrimaryDisplay'
> = {
  getAllDisplays: allDisplays,
  getPrimaryDisplay: () => allDisplays()[0] as Electron.Display,
  getCursorScreenPoint: (): Point => ({ x: 0, y: 0 }),
  getDisplayNearestPoint,
  getDisplayMatching: ({ x, y, width, height }: Rectangle) =>
    getDisplayNearestPoint({ x: x + width / 2, y: y + height / 2 }),
}

export const screen = Object.assign(new EventEmitter(), places)

/** The user takes another resolution, or leaves the large screen behind. */
export function resizeScreen(size: Electron.Size): void {
  const area = { x: 0, y: 0, ...size }
  // Replaced before the event goes out, so that listeners who ask again already get the new size.
  // All other displays are dropped.
  system.displays = [{ id: 1, bounds: area, workArea: area, scaleFactor: 1 }]
  screen.emit('display-metrics-changed', {}, screen.getPrimaryDisplay(), ['bounds', 'workArea'])
}
