/*
 * Takes the money for an order and gives it back. What pay returns is meant to be kept on the
 * order, because payBack needs its pay_price and user_card_id to return the same amount to the
 * same place.
 */
import { type MemberCall, Refusal } from '../api/call'
import { bookOnCard, storeCardOf } from '../store-cards/rules'
import { afterVoucher } from '../vouchers/rules'
import { book } from '../wallet/rules'
import type { Account, World } from '../world'

interface Payment {
  pay_price: number
  pay_type: number
  user_card_id: number
  coupon_id: number
}

/**
 * Takes a price from the diamonds or, with its discount, from a store card of the same club; a
 * voucher pays its part of what the card leaves.
 */
export function pay(
  { world, account, input }: MemberCall,
  { price, club_id, action }: { price: number; club_id: number; action: string },
): Payment {
  const coupon_id = input.number('coupon_id')
  const due = (amount: number) => afterVoucher(world, account, coupon_id, { club_id, amount })
  // Every type other than 4 is treated as diamonds and recorded as 3.
  if (input.number('pay_type') !== 4) {
    const pay_price = due(price)
    if (account.zs < pay_price) throw new Refusal('钻石余额不足')
    book(account, 'zs', -pay_price, action)
    return { pay_price, pay_type: 3, user_card_id: 0, coupon_id }
  }

  const user_card_id = input.number('user_card_id')
  const owned = account.store_cards.find((card) => card.user_card_id === user_card_id)
  const card = owned && storeCardOf(world, owned)
  if (!owned || card?.club_id !== club_id) throw new Refusal('请选择本俱乐部的店存卡')
  // The discount is a percentage still to be paid, rounded up before the voucher applies: a price
  // of 333 at 88 becomes 294, and a voucher of 30 then leaves 264.
  const pay_price = due(Math.ceil((price * card.discount) / 100))
  if (owned.balance < pay_price) throw new Refusal('店存卡余额不足')
  bookOnCard(world, owned, -pay_price, action)
  return { pay_price, pay_type: 4, user_card_id, coupon_id }
}

export function payBack(
  world: World,
  account: Account,
  { pay_price, user_card_id }: Pick<Payment, 'pay_price' | 'user_card_id'>,
) {
  // A payment in diamonds carries card id 0. If the account has no card with the id, the refund
  // goes to its diamonds.
  const owned = account.store_cards.find((card) => card.user_card_id === user_card_id)
  if (owned) bookOnCard(world, owned, pay_price, '订单退款')
  else {
    book(account, 'zs', pay_price, '订单退款')
    account.spend_zs -= pay_price
  }
}
