import { expect, test } from 'vitest'
import { toGrabRequest } from './grabApi'

test.each([
  [
    { id: 9, grab_status: '1', nickname: ' ', buyer_nickname: ' 小鹿 ', user_avatar: 'a.png' },
    { request_id: 9, grab_status: 1, nickname: '小鹿', avatar: 'a.png', quantity: 1, add_price: 0 },
  ],
  [
    { id: 9, grab_status: 2 },
    { grab_status: 0, price_type: 1, companion_type: 1 },
  ],
])('the offered request %o is read as %o', (record, fields) =>
  expect(toGrabRequest(record)).toMatchObject(fields),
)

test('a request without an id is none', () => expect(toGrabRequest({ uid: 3 })).toBeUndefined())
