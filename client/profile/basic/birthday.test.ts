import { expect, test } from 'vitest'
import { birthdayLabel, calendarDateOf, normalizeBirthday } from './birthday'

test.each([
  [' 1990-01-05 08:30:00', '1990-01-05'],
  ['1990/1/5', '1990-01-05'],
  ['05.01.1990', ''],
  [null, ''],
])('a birthday kept as %o is %o', (stored, birthday) => {
  expect(normalizeBirthday(stored)).toBe(birthday)
})

test.each([
  ['2001-01-19', ' · 摩羯座'],
  ['2001-01-20', ' · 水瓶座'],
  ['2001-12-21', ' · 射手座'],
  ['2001-12-22', ' · 摩羯座'],
  ['', ''],
])('%s is shown with its sign%s', (birthday, sign) => {
  expect(birthdayLabel(birthday)).toBe(birthday + sign)
})

test('a day that no calendar has is no date', () => {
  expect(calendarDateOf('1990-13-45')).toBeUndefined()
  expect(calendarDateOf('2000-02-29')?.toString()).toBe('2000-02-29')
})
