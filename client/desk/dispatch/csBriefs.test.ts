import { afterAll, expect, test } from 'vitest'
import { mapCsCustomerBrief, mapCsUserBrief, parseLocalDateTimeMs } from './csBriefs'

const ownZone = process.env.TZ
afterAll(() => {
  process.env.TZ = ownZone
})

test.each([
  [undefined, 35, { uid: 35, nickname: '用户 35', avatar: '' }],
  [null, 0, { uid: 0, nickname: '—', avatar: '' }],
  [{ uid: null, nickname: ' ' }, 35, { uid: 0, nickname: '—', avatar: '' }],
  [
    { uid: '5', nickname: ' 小鹿 ', avatar: ' a.png ' },
    0,
    { uid: 5, nickname: '小鹿', avatar: 'a.png' },
  ],
])('the user %o of row %d is %o', (user, rowUid, brief) =>
  expect(mapCsUserBrief(user, rowUid)).toEqual(brief),
)

test.each([
  [0, '0'],
  ['  ', ''],
  [' A7 ', 'A7'],
  [null, ''],
  [undefined, ''],
])('the custom id %o is shown as "%s"', (custom_id, shown) =>
  expect(mapCsCustomerBrief({ custom_id }, 1).customId).toBe(shown),
)

test.each([
  ['2026-07-01 08:30:00', '2026-07-01T12:30:00Z'],
  ['2026-07-01 08:30:00Z', '2026-07-01T08:30:00Z'],
  ['2026-07-01T08:30+08:00', '2026-07-01T00:30:00Z'],
  ['2026-07-01', '2026-07-01T00:00:00Z'],
  ['12', null],
  ['soon', null],
  [1782894600000, null],
  [undefined, null],
])('in New York a request that ends at %o ends at %s', (value, moment) => {
  process.env.TZ = 'America/New_York'
  expect(parseLocalDateTimeMs(value)).toBe(moment ? Date.parse(moment) : 0)
})
