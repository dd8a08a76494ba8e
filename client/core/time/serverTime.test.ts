import { afterEach, describe, expect, test } from 'vitest'
import { formatDateTime, parseServerTime } from './serverTime'

const ownZone = process.env.TZ
afterEach(() => {
  process.env.TZ = ownZone
})

describe.each([
  ['UTC', 0],
  ['Asia/Shanghai', -480],
  ['America/New_York', 300],
])('on a computer in %s', (zone, offset) => {
  test('server times read as Beijing time', () => {
    process.env.TZ = zone
    expect(new Date('2024-01-05T00:00:00Z').getTimezoneOffset()).toBe(offset)

    const shown = [
      [1709600820, '2024-03-05 09:07'],
      [1709600820000, '2024-03-05 09:07'],
      ['1709600820', '2024-03-05 09:07'],
      ['2024-03-05 09:07:00', '2024-03-05 09:07'],
      [' 2024/3/5 ', '2024-03-05 00:00'],
      ['2024-03-05T09:07', '2024-03-05 09:07'],
      ['2024-02-30 24:00', '2024-03-02 00:00'],
      ['2024-03-05T01:07:00Z', '2024-03-05 09:07'],
      ['2024-03-05T01:07:00.250+00:00', '2024-03-05 09:07'],
      ['2024-03-04T20:07:00-05:00', '2024-03-05 09:07'],
      ['尽快', '尽快'],
      ['  ', '-'],
      [0, '-'],
      [-5, '-'],
      [Number.NaN, '-'],
      [null, '-'],
      [undefined, '-'],
    ]
    expect(shown.map(([value]) => [value, formatDateTime(value)])).toEqual(shown)
  })
})

test.each([
  ['1709600820.5', 1709600820500],
  ['2024-03-05T09:07:00.5', Date.UTC(2024, 2, 5, 1, 7, 0, 500)],
  ['2024-03-05 09:07:00.05', Date.UTC(2024, 2, 5, 1, 7, 0, 50)],
  ['不是时间', undefined],
  [{}, undefined],
])('parseServerTime(%o) is %o', (value, time) => expect(parseServerTime(value)).toBe(time))
