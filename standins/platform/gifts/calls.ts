import type { Calls } from '../api/call'

export const giftCalls: Calls = {
  'GET /gift/category': ({ world }) => ({ items: world.giftCategories }),

  'GET /gift/catalog': ({ world, input }) => {
    const category = input.number('category_id')
    return { items: world.gifts.filter((gift) => !category || gift.category_id === category) }
  },
}
