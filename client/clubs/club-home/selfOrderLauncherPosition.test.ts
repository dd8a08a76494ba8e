import { expect, test } from 'vitest'
import {
  clampSelfOrderLauncherPosition,
  defaultSelfOrderLauncherPosition,
} from './selfOrderLauncherPosition'

test.each([
  [1200, 0, 984],
  [1200, 80, 904],
  [150, 0, 0],
])('in an area %i px wide, %i px wider than the page, it starts at %i', (width, overhang, x) =>
  expect(defaultSelfOrderLauncherPosition(width, undefined, overhang)).toEqual({ x, y: 184 }),
)

test.each([
  [
    { x: 5000, y: -3 },
    { x: 1000, y: 0 },
  ],
  [
    { x: 10.6, y: 790 },
    { x: 11, y: 748 },
  ],
])('%o is drawn into the area, to %o', (wanted, place) =>
  expect(clampSelfOrderLauncherPosition(wanted, 1200, 800, 200, 52)).toEqual(place),
)
