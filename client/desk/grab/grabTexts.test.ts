import { expect, test } from 'vitest'
import { type GrabRequest, toGrabRequest } from './grabApi'
import { buyerName, grabTitle, referenceTotal } from './grabTexts'

const read = (fields: object) => toGrabRequest({ request_id: 7, ...fields }) as GrabRequest

test.each([
  [{}, '陪玩需求：单陪'],
  [
    { game_name: '群星峡谷', mode_name: '排位赛', service_name: '排位赛', companion_type: 2 },
    '群星峡谷：排位赛 / 双陪',
  ],
])('the request %o is titled "%s"', (fields, title) => expect(grabTitle(read(fields))).toBe(title))

test.each([
  [{ price: 30, quantity: 3, add_price: 5 }, 105],
  [{ price: 30, quantity: 0 }, 30],
])('the talent may expect for %o: %i', (fields, total) =>
  expect(referenceTotal(read(fields))).toBe(total),
)

test.each([
  [{ nickname: ' 小鹿 ', uid: 5 }, '小鹿'],
  [{ uid: 5 }, '用户 5'],
  [{}, '下单用户'],
])('the buyer of %o is called "%s"', (fields, name) => expect(buyerName(read(fields))).toBe(name))
