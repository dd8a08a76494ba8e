import { type Calls, Refusal } from '../api/call'
import { accountOf } from '../people/rules'
import { book } from '../wallet/rules'
import { giveGift } from './rules'

export const giftCalls: Calls = {
  'GET /gift/category': ({ world }) => ({ items: world.giftCategories }),

  'GET /gift/catalog': ({ world, input }) => {
    const category = input.number('category_id')
    return { items: world.gifts.filter((gift) => !category || gift.category_id === category) }
  },

  'POST /gift/send': ({ world, input, user, account }) => {
    const key = input.text('idempotency_key')
    const sent = world.sentGifts.get(key)
    if (sent) return sent
    const gift = world.gifts.find(
      ({ gift_catalog_id }) => gift_catalog_id === input.number('gift_catalog_id'),
    )
    if (!gift) throw new Refusal('礼物不存在')
    const quantity = input.quantity()
    const price = gift.price * quantity
    if (price > account.zs) throw new Refusal('钻石不足')
    const [room, to] = [input.number('room_id'), input.number('receiver_uid')]
    giveGift(world, { room, from: user.uid, to, gift: gift.name, quantity })
    book(account, 'zs', -price, '赠送礼物', `${gift.name} × ${quantity}`)
    const answer = { order_no: `LW${++world.lastId}`, quantity, room_broadcast: room > 0 }
    world.sentGifts.set(key, answer)
    return answer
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
