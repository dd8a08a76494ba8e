import { expect, test } from 'vitest'
import { mapCsCustomerBrief, mapCsUserBrief } from './csBriefs'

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
