import { expect, test } from 'vitest'
import {
  buildCsSelectTalentsPayload,
  csOrderBody,
  csRequestBody,
  csTransferBody,
} from './orderBodies'

const form = {
  serviceId: 1100,
  companionTypeId: 2,
  genderId: 1,
  quantity: 3.4,
  remark: ' ',
  needAudio: false,
}
const wish = { buyerUid: 7, form }
const wished = { uid: 7, service_id: 1100, companion_type: 2, quantity: 3 }
const unit_prices = [
  { talent_uid: 21, unit_price: 0 },
  { talent_uid: 22, unit_price: 40 },
]
const talent_uids = ['21', '22']
const order = { orderNo: 'LM1', remark: ' 换人 ' }
const talent_prices = [
  { talent_uid: 21, price: 0 },
  { talent_uid: 22, price: 90 },
]

test.each([
  ['a request', csRequestBody(wish, 0), { ...wished, talent_gender: 0 }],
  [
    'a request with all there is',
    csRequestBody({ ...wish, customPrice: 50, form: { ...form, remark: ' 快 ' } }, 9),
    { ...wished, talent_gender: 0, unit_price: 50, coupon_id: 9, remark: '快' },
  ],
  ['an order', csOrderBody(wish, unit_prices), { ...wished, talent_uids, unit_prices }],
  [
    'an order from a room',
    csOrderBody({ ...wish, customPrice: 40 }, unit_prices, 5),
    { ...wished, talent_uids, unit_prices, unit_price: 40, room_id: 5 },
  ],
  [
    'a choice among takers',
    buildCsSelectTalentsPayload({
      request_id: 3,
      talent_uids: '21,22',
      unit_prices,
      pay_type: 3,
      coupon_id: 1,
    }),
    { request_id: 3, talent_uids: '21,22', unit_prices },
  ],
  ['an order for anybody', csTransferBody(order), { order_no: 'LM1', remark: '换人' }],
  [
    'an order for one other talent',
    csTransferBody({ ...order, remark: '' }, [21]),
    { order_no: 'LM1', talent_uids: ['21'] },
  ],
  [
    'an order that two others share',
    csTransferBody(order, [21, 22], talent_prices),
    { order_no: 'LM1', remark: '换人', talent_uids, talent_prices },
  ],
])('%s is sent with what was settled, and no more', (_, body, sent) =>
  expect(JSON.parse(JSON.stringify(body))).toEqual(sent),
)
