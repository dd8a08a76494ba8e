import type { World } from '../world'
import { bookOnCard } from './rules'

type Row = [
  name: string,
  /** None: the card has no cover. */
  sign: string,
  price: number,
  discount: number,
  description: string,
  other?: { diamonds?: number; min_recharge?: number },
]

const everyClub: Row[] = [
  ['云朵卡', 'cloud', 1000, 95, '入门首选，随时可充'],
  ['海湾卡', 'bay', 5000, 88, '常客之选，全场八八折'],
  ['星港卡', 'port', 20_000, 80, '专属客服，全场八折'],
]

const firstClub: Row[] = [
  ['新人体验卡', 'guest', 99, 100, '', { diamonds: 100, min_recharge: 10 }],
  [
    '云屿车队五人同行季度储值卡（第三赛季限定）',
    'team',
    1760,
    85,
    '适合固定五人车队，队长下单时全队同享，可与代金券一起使用',
    { diamonds: 2000 },
  ],
  ['星河卡', '', 3500, 70, '大额储值，折扣最高', { diamonds: 5000 }],
]

export function addStoreCards(world: World) {
  for (const { id: club_id } of world.clubs.values()) {
    const rows = club_id === 1 ? [...everyClub, ...firstClub] : everyClub
    for (const [place, [name, sign, price, discount, description, other]] of rows.entries()) {
      world.storeCards.push({
        id: club_id * 10 + place,
        club_id,
        name,
        description,
        cover: sign && `${world.origin}/images/card/${sign}.svg`,
        price,
        diamonds: price,
        discount,
        min_recharge: 100,
        ...other,
      })
    }
  }

  const card = { user_card_id: 9001, card_id: 11, balance: 5000, logs: [] }
  bookOnCard(world, card, -740, '下单')
  world.accounts.get(10001)?.store_cards.push(card)
}
