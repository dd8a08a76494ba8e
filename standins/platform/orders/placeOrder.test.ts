/*
 * Places orders on a running platform and checks the answers as well as the accounts behind them.
 * One server serves all tests and is reset before each, so no test may count on what an earlier
 * one did. The first test follows a paid order to the lists and notices of its talents; the table
 * then tries faulty orders, which must leave diamonds and card balance as they were.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { callAs } from '../callAs'
import { type Platform, startPlatform } from '../server'

let platform: Platform
beforeAll(async () => {
  platform = await startPlatform()
})
afterAll(() => platform.close())
beforeEach(() => platform.control.reset())

const [customer, talent] = [10001, 10002]

/** A call as it is answered: its data, or the text of the refusal. */
const call = (uid: number, path: string, body?: object) =>
  callAs(platform, uid, path, body).catch(({ message }) => message)

/** Three rounds with the talent and a teammate: `listed` diamonds before any discount. */
async function duo() {
  // A skill has an id of its own besides that of its service: the query for teammates takes the
  // service's, while an order sends the skill's as service_id.
  const { id, service_id, price } = platform.world.talents.get(talent)?.skills[0] ?? fail()
  const query = `talent_id=${platform.world.talents.get(talent)?.id}&service_id=${service_id}&is_cooperate=1`
  const { list } = await call(customer, `/talent/teammates?${query}`)
  const [mate] = list
  const order = { service_id: id, companion_type: 2, quantity: 3, teammate_uids: `${mate.uid}` }
  // A teammate without a price counts at the talent's, as in placeOrder: 30 and 20 make 150 for
  // three rounds, 30 and 0 make 180.
  return { order, mate: mate.uid as number, listed: (price + (mate.price || price)) * 3 }
}
/**
 * Since it only throws, its type is never, and `?? fail()` removes undefined from the type of a
 * lookup.
 */
const fail = () => {
  throw new Error('The talent offers nothing')
}

const account = () => platform.world.accounts.get(customer) ?? fail()
const voucher = (name: string) => account().vouchers.find((one) => one.name === name) ?? fail()

test('card and voucher pay what the client has shown, and every talent hears of the order', async () => {
  const { order, mate, listed } = await duo()
  const before = account().store_cards[0]?.balance ?? 0
  const coupon_id = voucher('满百减三十').id
  const { order_no } = await call(customer, '/talent/placeOrder', {
    ...{ ...order, pay_type: 4, user_card_id: 9001, coupon_id },
  })
  // Follows the sequence in pay, with the card's discount rounded up first and the voucher taken
  // off afterwards.
  const paid = Math.ceil(listed * 0.88) - 30
  expect(account().store_cards[0]).toMatchObject({ balance: before - paid })
  expect(await call(customer, '/coupon/myCoupons')).toMatchObject({
    list: expect.arrayContaining([expect.objectContaining({ id: coupon_id, status: 2 })]),
  })
  for (const uid of [talent, mate]) {
    // Orders and notices are both listed newest first, so the new ones are expected at index 0.
    const orders = await call(uid, '/talent/orderList?role=talent&status=0')
    expect(orders.list[0]).toMatchObject({ order_no, pay_price: paid, order_price: listed })
    const notices = await call(uid, '/notification/list')
    expect(notices.list[0]).toMatchObject({ jump_type: 'talent_order', jump_id: order_no })
  }
})

test.each([
  ['双陪需选择 1 位固定队友', { teammate_uids: '' }],
  ['双陪需选择 1 位固定队友', { teammate_uids: '10021' }],
  ['该服务不支持所选的陪玩类型', { companion_type: 12 }],
  ['请选择本俱乐部的店存卡', { pay_type: 4, user_card_id: 1 }],
  ['店存卡余额不足', { pay_type: 4, user_card_id: 9001, quantity: 999 }],
  ['钻石余额不足', { quantity: 999 }],
  ['数量不正确', { quantity: -1 }],
  ['代金券不可用，请重新选择', { coupon_id: '冰湖杯纪念券' }],
  ['代金券不可用，请重新选择', { coupon_id: '云屿专享券', quantity: 1 }],
  ['代金券不可用，请重新选择', { coupon_id: '新人体验券' }],
])('"%s" costs nothing', async (refusal, { coupon_id, ...wrong }: Record<string, unknown>) => {
  const { order } = await duo()
  // Copied as a number before the call, because account() returns the live object, which a booking
  // would change.
  const { zs } = account()
  const id = typeof coupon_id === 'string' ? voucher(coupon_id).id : undefined
  // The wrong values replace the valid ones. The voucher comes last, as the table gives its name
  // and the call needs its id.
  const placed = { ...order, pay_type: 3, ...wrong, coupon_id: id }
  expect(await call(customer, '/talent/placeOrder', placed)).toBe(refusal)
  expect([account().zs, account().store_cards[0]?.balance]).toEqual([zs, 4260])
})
