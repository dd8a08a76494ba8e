import { type Input, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { serviceOf } from '../services/rules'
import { book } from '../wallet/rules'
import type { World } from '../world'
import { endOrderRoom, openOrderRoomSoon } from './orderRooms'
import { payBack } from './payment'
import type { Order, ShopOrder } from './records'

type NewOrder = Pick<
  Order,
  'uid' | 'service_id' | 'talent_uids' | 'quantity' | 'price' | 'pay_price'
> &
  Partial<Order>

/** An order that is paid and waits for its talents. */
export function addOrder(world: World, details: NewOrder): Order {
  const order: Order = {
    order_no: newOrderNo(world, details.order_time),
    club_id: serviceOf(world, details.service_id).club_id,
    companion_type: 1,
    prices: details.talent_uids.map(() => details.price),
    pay_type: 3,
    user_card_id: 0,
    coupon_id: 0,
    settle_price: 0,
    status: 1,
    talent_status: 0,
    remark: '',
    cs_uid: 0,
    order_time: beijingTime(),
    pay_time: beijingTime(),
    accept_time: '',
    finish_time: '',
    room_id: 0,
    room_since: 0,
    is_reviewed: 0,
    ended_by: [],
    transfer_from: '',
    transfer_to: '',
    pending_renewal: null,
    negotiation: null,
    exam: null,
    ...details,
  }
  world.orders.set(order.order_no, order)
  return order
}

/** The day, and a number that no other order has. */
const newOrderNo = (world: World, time = beijingTime(), kind = 'LM') =>
  `${kind}${time.slice(0, 10).replaceAll('-', '')}${++world.lastId}`

/** Keeps a purchase of the shop; those are paid in diamonds. */
export function addShopOrder(
  world: World,
  purchase: Omit<ShopOrder, 'order_no' | 'pay_type' | 'order_time'>,
  order_time = beijingTime(),
) {
  const order_no = newOrderNo(world, order_time, 'SC')
  const order = { order_no, pay_type: 3, order_time, ...purchase }
  world.shopOrders.push(order)
  return order
}

/** The orders of games, without exams. */
export const gameOrders = ({ orders }: World) => [...orders.values()].filter(({ exam }) => !exam)

/** What all talents together get for a quantity; the order's own when none is given. */
export const listPriceOf = (
  { prices, quantity }: Pick<Order, 'prices' | 'quantity'>,
  of = quantity,
) => prices.reduce((sum, price) => sum + price, 0) * of

/** The first talent who accepts is enough. */
export function startService(world: World, order: Order) {
  Object.assign(order, { status: 2, talent_status: 1, accept_time: beijingTime() })
  openOrderRoomSoon(world, order)
}

export function finishOrder(world: World, order: Order) {
  const { name } = serviceOf(world, order.service_id)
  const settle_price = Math.floor(order.pay_price / order.talent_uids.length)
  Object.assign(order, { status: 3, talent_status: 2, settle_price, ...ended() })
  for (const uid of order.talent_uids) {
    const account = world.accounts.get(uid)
    const talent = world.talents.get(uid)
    if (account) book(account, 'ml', settle_price, '订单结算', name)
    if (talent) talent.order_count++
  }
  endOrderRoom(world, order)
}

/** Gives the money back and closes the order. */
export function cancelOrder(world: World, order: Order, talent_status: number) {
  const account = world.accounts.get(order.uid)
  const isPaid = order.status !== 6
  if (account && isPaid) payBack(world, account, order)
  Object.assign(order, { status: isPaid ? 5 : 4, talent_status, ...ended() })
}

/** Nobody renews an order that is over. */
const ended = () => ({ finish_time: beijingTime(), pending_renewal: null })

export function orderAt({ orders }: World, input: Input) {
  const order = orders.get(input.text('order_no'))
  if (!order) throw new Refusal('订单不存在')
  return order
}
