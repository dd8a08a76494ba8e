// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loadRequestCardPosition, saveRequestCardPosition } from './requestCardPosition'

beforeEach(() => localStorage.clear())
afterEach(() => vi.unstubAllGlobals())

test.each([
  [undefined, null],
  ['not json', null],
  ['null', null],
  ['{"x":5}', null],
  ['{"x":"12","y":null}', { x: 12, y: 0 }],
])('the stored position %s is %o', (text, position) => {
  if (text) localStorage.setItem('lm:requestCardPosition', text)
  expect(loadRequestCardPosition()).toEqual(position)
})

test('the card comes back where it was left', () => {
  saveRequestCardPosition({ x: 40, y: 80 })
  expect(loadRequestCardPosition()).toEqual({ x: 40, y: 80 })
})

test('without storage the card starts at its usual place', () => {
  vi.stubGlobal('localStorage', undefined)
  saveRequestCardPosition({ x: 1, y: 1 })
  expect(loadRequestCardPosition()).toBeNull()
})
