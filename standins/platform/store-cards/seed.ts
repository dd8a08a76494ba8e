import type { World } from '../world'
import { bookOnCard } from './rules'

type Row = [name: string, sign: string, price: number, discount: number, description: string]

const rows: Row[] = [
  ['云朵卡', 'cloud', 1000, 95, '入门首选，随时可充'],
  ['海湾卡', 'bay', 5000, 88, '常客之选，全场八八折'],
  ['星港卡', 'harbour', 20_000, 80, '专属客服，全场八折'],
]

export function addStoreCards(world: World) {
  for (const { id: club_id } of world.clubs.values()) {
    for (const [place, [name, sign, price, discount, description]] of rows.entries()) {
      world.storeCards.push({
        id: club_id * 10 + place,
        club_id,
        name,
        description,
        cover: `${world.origin}/images/card/${sign}.svg`,
        price,
        diamonds: price,
        discount,
        min_recharge: 100,
      })
    }
  }

  const card = { user_card_id: 9001, card_id: 11, balance: 5000, logs: [] }
  bookOnCard(world, card, -740, '下单')
  world.accounts.get(10001)?.store_cards.push(card)
}
