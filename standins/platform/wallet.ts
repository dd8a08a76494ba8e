import { type Input, Refusal } from './api/call'
import { beijingTime } from './clock'
import type { Account } from './records/people'
import type { World } from './world'

/** Moves diamonds or charm coins and writes the wallet's log. */
export function book(
  account: Account,
  code: 'zs' | 'ml',
  amount: number,
  action_name: string,
  remark = '',
) {
  account[code] += amount
  if (code === 'zs' && amount < 0) account.spend_zs -= amount
  account.wallet_log.unshift({
    code,
    type: amount > 0 ? 1 : 2,
    amount: Math.abs(amount),
    balance: account[code],
    action_name,
    remark,
    created_at: beijingTime(),
  })
}

export interface Payment {
  pay_price: number
  pay_type: number
  user_card_id: number
}

/** Takes a price from the diamonds or, with its discount, from a store card of the same club. */
export function pay(
  world: World,
  account: Account,
  { price, club_id, action }: { price: number; club_id: number; action: string },
  input: Input,
): Payment {
  const user_card_id = input.number('user_card_id')
  if (input.number('pay_type') !== 4) {
    if (account.zs < price) throw new Refusal('钻石余额不足')
    book(account, 'zs', -price, action)
    return { pay_price: price, pay_type: 3, user_card_id: 0 }
  }

  const owned = account.store_cards.find((card) => card.user_card_id === user_card_id)
  const card = storeCardOf(world, owned?.card_id ?? 0)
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

export function bookOnCard(
  world: World,
  card: Account['store_cards'][number],
  diamonds: number,
  type_name: string,
) {
  card.balance += diamonds
  card.logs.unshift({
    id: ++world.lastId,
    type: diamonds > 0 ? 1 : 2,
    type_name,
    diamonds: Math.abs(diamonds),
    balance: card.balance,
    created_at: beijingTime(),
  })
}

/** A card that some club sells, with its club. */
export function storeCardOf({ clubs }: World, id: number) {
  for (const club of clubs.values()) {
    const card = club.store_cards.find((card) => card.id === id)
    if (card) return { ...card, club_id: club.id, club_name: club.name }
  }
  return undefined
}
