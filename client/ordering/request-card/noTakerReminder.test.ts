// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { dismissNoTakerReminder, isNoTakerReminderDismissed } from './noTakerReminder'

test('a reminder is dismissed for one request only', () => {
  for (const id of [7, 0, -1]) dismissNoTakerReminder(id)
  expect([7, 8, 0, -1].map(isNoTakerReminderDismissed)).toEqual([true, false, false, false])
  expect(localStorage.length).toBe(1)
})
