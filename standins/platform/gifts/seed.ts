import type { World } from '../world'

const gifts: [name: string, sign: string, category: number, price: number, playMode: number][] = [
  ['小心心', 'heart', 1, 1, 1],
  ['奶茶', 'cup', 1, 10, 1],
  ['加油鸭', 'duck', 1, 20, 1],
  ['玫瑰花束', 'flower', 1, 66, 1],
  ['星愿瓶', 'bottle', 2, 188, 2],
  ['月光船', 'boat', 2, 520, 2],
  ['云端城堡', 'castle', 2, 1314, 3],
  ['银河列车', 'train', 2, 3344, 3],
]

export function addGifts(world: World) {
  const picture = (sign: string) => `${world.origin}/images/gift/${sign}.svg`
  world.giftCategories = [
    { category_id: 1, name: '心意', icon: picture('heart'), sort_order: 1 },
    { category_id: 2, name: '豪华', icon: picture('castle'), sort_order: 2 },
  ]
  world.gifts = gifts.map(([name, sign, category_id, price, play_mode], place) => ({
    gift_catalog_id: place + 1,
    category_id,
    name,
    icon: picture(sign),
    gif_url: `${world.origin}/effects/${sign}.webp`,
    anim_url: `${world.origin}/effects/${sign}.svga`,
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
}
