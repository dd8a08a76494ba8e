import { type Calls, Refusal } from '../api/call'
import { book } from '../wallet/rules'
import type { Account } from '../world'
import { bookOnCard, storeCardOf } from './rules'

export const storeCardCalls: Calls = {
  'GET /club/myStoreCards': ({ world, input, account }) => ({
    list: account.store_cards
      .map((owned) => {
        const card = storeCardOf(world, owned)
        return {
          user_card_id: owned.user_card_id,
          club_id: card?.club_id,
          club_name: world.clubs.get(card?.club_id ?? 0)?.name,
          card_name: card?.name,
          card_cover: card?.cover,
          discount: card?.discount,
          balance: owned.balance,
          status: 1,
        }
      })
      .filter(({ club_id }) => !input.number('club_id') || club_id === input.number('club_id')),
  }),

  'GET /club/storeCardList': ({ world, input, account }) => {
    const wanted = input.number('type')
    return world.storeCards
      .filter(({ club_id }) => club_id === input.number('club_id'))
      .map((card) => {
        const owned = account.store_cards.find(({ card_id }) => card_id === card.id)
        return { ...card, balance: owned?.balance ?? 0, user_card_id: owned?.user_card_id ?? 0 }
      })
      .filter(({ user_card_id }) => wanted === 0 || (wanted === 2) === user_card_id > 0)
  },

  'POST /club/buyStoreCard': ({ world, input, account }) => {
    const card_id = input.number('card_id')
    const card = storeCardOf(world, { card_id })
    if (!card) throw new Refusal('店存卡不存在')
    if (account.store_cards.some((owned) => owned.card_id === card_id)) {
      throw new Refusal('你已经拥有这张店存卡')
    }
    if (account.zs < card.price) throw new Refusal('钻石余额不足')
    book(account, 'zs', -card.price, '购买店存卡', card.name)
    const owned = { user_card_id: ++world.lastId, card_id, balance: 0, logs: [] }
    bookOnCard(world, owned, card.diamonds, '购卡')
    account.store_cards.push(owned)
  },

  'POST /club/rechargeStoreCard': ({ world, input, account }) => {
    const diamonds = input.number('diamonds')
    const owned = ownedCard(account, input.number('user_card_id'))
    const least = storeCardOf(world, owned)?.min_recharge ?? 0
    if (diamonds < least) throw new Refusal(`起充数量为 ${least} 钻石`)
    if (account.zs < diamonds) throw new Refusal('钻石余额不足')
    book(account, 'zs', -diamonds, '充值店存卡')
    bookOnCard(world, owned, diamonds, '充值')
  },

  'GET /club/storeCardLogs': ({ input, account }) =>
    input.page(ownedCard(account, input.number('user_card_id')).logs),
}

function ownedCard({ store_cards }: Account, id: number) {
  const card = store_cards.find(({ user_card_id }) => user_card_id === id)
  if (!card) throw new Refusal('店存卡不存在')
  return card
}
