// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  dismissNoTakerReminder,
  isNoTakerReminderDismissed,
  loadRequestCardPosition,
  saveRequestCardPosition,
} from './requestCard'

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

test('a reminder is dismissed for one request only', () => {
  for (const id of [7, 0, -1]) dismissNoTakerReminder(id)
  expect([7, 8, 0, -1].map(isNoTakerReminderDismissed)).toEqual([true, false, false, false])
  expect(localStorage.length).toBe(1)
})

test('without storage the card and the reminder do their usual', () => {
  vi.stubGlobal('localStorage', undefined)
  saveRequestCardPosition({ x: 1, y: 1 })
  dismissNoTakerReminder(7)
  expect([loadRequestCardPosition(), isNoTakerReminderDismissed(7)]).toEqual([null, false])
})
