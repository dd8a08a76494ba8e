import { expect, test } from 'vitest'
import { buildPayParams } from '@/client/core/api/currency'
import { acceptTalentOrder, confirmOrderRenewal } from '@/client/core/api/talentOrder'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { confirmCsOrder } from '@/client/ordering/orderingApi'
import { acceptTalentRequest } from '../grab/grabApi'
import * as cs from './csOrderApi'

const platform = await openPlatform()
const { as } = checkCalls(platform)
const { customer, talent, staff } = people
const { service_id = 0, price } = platform.world.talents.get(talent)?.skills[0] ?? {}
const wish = { uid: customer, service_id, quantity: 1, companion_type: 1 }
const talent_uids = [`${talent}`]
const club_id = 1

test.each([
  [null, undefined],
  [-1, undefined],
  [0, 0],
  ['12', 12],
])('a service priced %o costs %o', (sent, expected) =>
  expect(cs.toServiceTalent({ uid: 1, price: sent })?.price).toBe(expected),
)

test('customer service finds a buyer and talents', async () => {
  as(staff)
  const [buyer] = await cs.searchCsBuyers({ club_id, keyword: '林间小鹿' })
  expect(buyer).toMatchObject({ uid: customer })
  const offered = await cs.getServiceTalents(service_id, { page: 1, size: 5, keywords: ' 星 ' })
  expect(offered.list).toMatchObject([{ uid: talent, price }])
})

test('an order that the buyer has confirmed is renewed, moved and ended', async () => {
  const { order_no = '' } = await cs.placeCsOrder({ ...wish, talent_uids })
  expect(platform.world.notifications[0]).toMatchObject({ uid: customer, jump_id: order_no })
  as(customer)
  await confirmCsOrder({ order_no, ...buildPayParams() })
  as(talent)
  await acceptTalentOrder({ order_no })

  as(staff)
  expect(await cs.getCsOrderList({ club_id, keyword: order_no })).toMatchObject({
    total: 1,
    list: [{ order_no, status: cs.CsOrderStatus.IN_SERVICE }],
  })
  expect(await cs.renewCsOrder({ order_no, quantity: 2 })).toEqual({ quantity: 2, unit: '局' })
  as(customer)
  const renewal_id = platform.world.orders.get(order_no)?.pending_renewal?.renewal_id ?? 0
  const renewed = await confirmOrderRenewal({ renewal_id, ...buildPayParams() })
  expect(renewed).toEqual({ order_no, quantity: 3 })

  as(staff)
  const { request_id = 0 } = await cs.transferCsOrder({ order_no, remark: '换人' })
  expect((await cs.getCsRequestList({ club_id, size: 50 })).list).toContainEqual(
    expect.objectContaining({ id: request_id, transfer_from_order_no: order_no }),
  )
  expect(await cs.cancelCsRequest({ request_id })).toMatchObject({ transfer_reverted: true })
  await cs.endCsOrder({ order_no })
})

test('an order that nobody has paid is cancelled without a refund', async () => {
  const { request_id = 0 } = await cs.createCsRequest({ ...wish, talent_gender: 0 })
  as(talent)
  await acceptTalentRequest(request_id)
  as(staff)
  const choice = { request_id, talent_uids: `${talent}` }
  const { order_no = '' } = await cs.selectCsRequestTalents(choice)
  expect(await cs.cancelCsOrder({ order_no })).toEqual({ refunded: false, pay_price: 0 })
  const { vouchers = [] } = platform.world.accounts.get(customer) ?? {}
  const coupon_id = vouchers.find(({ type }) => type === 1)?.id ?? 0
  const withCoupon = await cs.placeCsOrderWithCoupon({ ...wish, talent_uids, coupon_id })
  expect(withCoupon.order_no).toBeTruthy()
})
