/*
 * Picks orders by category, turns them into rows, then filters, sorts and pages those. Categories
 * below 3 show game orders, 3 and 4 exams, and 5 purchases in the shop. In 2 and 4 the member is
 * looked up among the talents, otherwise as the customer.
 */
import type { Calls } from '../api/call'
import { gameOrders } from './rules'
import { listedOrderOf, shopOrderOf } from './views'

export const orderListCalls: Calls = {
  /** The five lists of the order centre, newest first. */
  'GET /user/orderList': ({ world, input, user }) => {
    const category = input.number('category')
    const exams = [...world.orders.values()].filter(({ exam }) => exam)
    const listed = category < 3 ? gameOrders(world) : exams
    const isServing = category === 2 || category === 4
    const rows =
      category === 5
        ? world.shopOrders
            .filter(({ uid }) => uid === user.uid)
            .map((order) => shopOrderOf(world, order))
        : listed
            .filter(({ uid, talent_uids }) =>
              isServing ? talent_uids.includes(user.uid) : uid === user.uid,
            )
            .map((order) => listedOrderOf(world, order, user.uid))

    const status = input.has('status') ? input.number('status') : undefined
    const words = input.text('keyword') || input.text('order_no')
    // Nicknames are searched only if a keyword was sent; rows without a chat_nickname can match by
    // order number alone.
    const isMeant = (row: (typeof rows)[number]) =>
      row.order_no.includes(words) ||
      (input.has('keyword') && 'chat_nickname' in row && row.chat_nickname.includes(words))
    return input.page(
      rows
        .filter((row) => (status === undefined || row.status === status) && isMeant(row))
        .sort((one, other) => other.order_time.localeCompare(one.order_time)),
    )
  },
}
