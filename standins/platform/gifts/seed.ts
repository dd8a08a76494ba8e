import type { World } from '../world'
import { logGift } from './rules'

const gifts: [name: string, sign: string, category: number, price: number, playMode: number][] = [
  ['小心心', 'heart', 1, 1, 1],
  ['奶茶', 'cup', 1, 10, 1],
  ['加油鸭', 'duck', 1, 20, 1],
  ['玫瑰花束', 'flower', 1, 66, 1],
  ['星愿瓶', 'bottle', 2, 188, 2],
  ['月光船', 'boat', 2, 520, 2],
  ['云端城堡', 'castle', 2, 1314, 3],
  ['银河列车', 'train', 2, 3344, 3],
  ['水果糖', 'candy', 3, 6, 1],
  ['奶油蛋糕', 'cake', 3, 128, 1],
  ['云朵邮件', 'mail', 1, 30, 1],
  ['鎏金王冠', 'crown', 3, 888, 1],
]

type Given = [minutesAgo: number, from: number, to: number, gift: string, quantity: number]

/** What was given so far in two rooms of the first club, where developers look around. */
const givenInRooms: Record<number, Given[]> = {
  101: [
    [1502, 10_021, 10_004, '奶茶', 1],
    [38, 10_001, 10_004, '小心心', 10],
  ],
  107: [
    [4322, 10_022, 10_103, '玫瑰花束', 1],
    [2904, 10_001, 10_101, '星愿瓶', 1],
    [2893, 10_104, 10_101, '加油鸭', 3],
    [1488, 10_005, 10_012, '银河列车', 1],
    [1460, 10_023, 10_102, '小心心', 99],
    [96, 10_014, 10_002, '加油鸭', 6],
    [57, 10_001, 10_012, '月光船', 1],
    [55, 10_103, 10_012, '小心心', 520],
    [12, 10_104, 10_101, '星愿瓶', 6],
    [4, 10_101, 10_104, '奶茶', 1],
  ],
}

export function addGifts(world: World) {
  const picture = (sign: string) => `${world.origin}/images/gift/${sign}.svg`
  world.giftCategories = [
    { category_id: 1, name: '心意', icon: picture('heart'), sort_order: 1 },
    { category_id: 2, name: '豪华', icon: picture('castle'), sort_order: 2 },
    { category_id: 3, name: '甜心', icon: picture('candy'), sort_order: 3 },
  ]
  world.gifts = gifts.map(([name, sign, category_id, price, play_mode], place) => ({
    gift_catalog_id: place + 1,
    category_id,
    name,
    icon: picture(sign),
    gif_url: `${world.origin}/effects/swaying-${sign}.webp`,
    anim_url: `${world.origin}/effects/${play_mode > 1 ? '' : 'small-'}${sign}.svga`,
    play_mode,
    price,
  }))
  for (const [place, { uid, order_count }] of [...world.talents.values()].entries()) {
    const received = world.accounts.get(uid)?.received_gifts
    for (const { gift_catalog_id, price } of world.gifts) {
      // The dearer the gift, the fewer have it.
      const quantity = Math.round(order_count / price ** 0.7) - (place % 3)
      if (quantity > 0) received?.set(gift_catalog_id, quantity)
    }
  }
  for (const [room, given] of Object.entries(givenInRooms)) {
    for (const [minutesAgo, from, to, gift, quantity] of given) {
      logGift(world, { room: Number(room), from, to, gift, quantity }, minutesAgo)
    }
  }
}
