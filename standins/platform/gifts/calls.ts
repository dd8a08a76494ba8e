import type { Calls } from '../api/call'
import { accountOf } from '../people/rules'

export const giftCalls: Calls = {
  'GET /gift/category': ({ world }) => ({ items: world.giftCategories }),

  'GET /gift/catalog': ({ world, input }) => {
    const category = input.number('category_id')
    return { items: world.gifts.filter((gift) => !category || gift.category_id === category) }
  },

  'GET /gift/roomLog': ({ world, input }) => {
    const list = world.givenGifts.filter(({ room_id }) => room_id === input.number('room_id'))
    return { total: list.length, list }
  },

  'GET /gift/wall': ({ world, input }) => {
    const { received_gifts } = accountOf(world, input.number('uid'))
    const items = world.gifts.flatMap(({ price, ...gift }) => {
      const quantity = received_gifts.get(gift.gift_catalog_id) ?? 0
      return quantity > 0 ? [{ ...gift, quantity, value: quantity * price }] : []
    })
    return {
      total_value: items.reduce((sum, { value }) => sum + value, 0),
      total_count: items.reduce((sum, { quantity }) => sum + quantity, 0),
      items,
    }
  },
}
