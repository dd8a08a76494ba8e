import { type MemberCall, Refusal } from '../api/call'
import { bookOnCard, storeCardOf } from '../store-cards/rules'
import { book } from '../wallet/rules'
import type { Account, World } from '../world'

interface Payment {
  pay_price: number
  pay_type: number
  user_card_id: number
}

/** Takes a price from the diamonds or, with its discount, from a store card of the same club. */
export function pay(
  { world, account, input }: MemberCall,
  { price, club_id, action }: { price: number; club_id: number; action: string },
): Payment {
  if (input.number('pay_type') !== 4) {
    if (account.zs < price) throw new Refusal('钻石余额不足')
    book(account, 'zs', -price, action)
    return { pay_price: price, pay_type: 3, user_card_id: 0 }
  }

  const user_card_id = input.number('user_card_id')
  const owned = account.store_cards.find((card) => card.user_card_id === user_card_id)
  const card = owned && storeCardOf(world, owned)
  if (!owned || card?.club_id !== club_id) throw new Refusal('请选择本俱乐部的店存卡')
  const pay_price = Math.ceil((price * card.discount) / 100)
  if (owned.balance < pay_price) throw new Refusal('店存卡余额不足')
  bookOnCard(world, owned, -pay_price, action)
  return { pay_price, pay_type: 4, user_card_id }
}

export function payBack(world: World, account: Account, { pay_price, user_card_id }: Payment) {
  const owned = account.store_cards.find((card) => card.user_card_id === user_card_id)
  if (owned) bookOnCard(world, owned, pay_price, '订单退款')
  else {
    book(account, 'zs', pay_price, '订单退款')
    account.spend_zs -= pay_price
  }
}
