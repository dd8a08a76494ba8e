// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import {
  clampGrabLauncherPosition,
  defaultGrabLauncherPosition,
  loadGrabLauncherPosition,
  saveGrabLauncherPosition,
} from './grabLauncherPosition'

test.each([
  [1280, 800, true, { x: 1112, y: 680 }],
  [1280, 800, false, { x: 1200, y: 680 }],
  [100, 90, true, { x: 0, y: 0 }],
])('in a window of %i x %i (toolbar: %s) it starts at %o', (width, height, toolbar, place) =>
  expect(defaultGrabLauncherPosition(width, height, toolbar)).toEqual(place),
)

test.each([
  [
    { x: -20, y: 5000 },
    { x: 0, y: 744 },
  ],
  [
    { x: 10.6, y: 99.4 },
    { x: 11, y: 99 },
  ],
])('%o is kept in the window at %o', (place, kept) =>
  expect(clampGrabLauncherPosition(place, 1280, 800)).toEqual(kept),
)

test('the last place is found again; whatever else is stored counts as none', () => {
  expect(loadGrabLauncherPosition()).toBeUndefined()
  saveGrabLauncherPosition({ x: 12, y: 34 })
  expect(loadGrabLauncherPosition()).toEqual({ x: 12, y: 34 })
  for (const text of [
    '',
    'x',
    'null',
    '[1,2]',
    '{"x":"12","y":3}',
    '{"x":1}',
    '{"x":1,"y":null}',
  ]) {
    localStorage.setItem('lumora:talent-grab-launcher-position', text)
    expect(loadGrabLauncherPosition()).toBeUndefined()
  }
})

test('a storage that is switched off is no trouble', () => {
  vi.stubGlobal('localStorage', undefined)
  saveGrabLauncherPosition({ x: 1, y: 2 })
  expect(loadGrabLauncherPosition()).toBeUndefined()
  vi.unstubAllGlobals()
})
