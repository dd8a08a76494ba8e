/*
 * Lists the shop's categories and items and sells them. Both the catalogue and the purchase go
 * through `shopItemOf`, so a buyer is charged the price and held to the locks that the list shows.
 * A purchase makes all its checks before it takes diamonds, delivers the item, records the order
 * and, if asked, puts the item on. The finished answer is kept under the user's key for repeats.
 */
import { type Calls, Refusal } from '../api/call'
import { wear } from '../appearance/rules'
import { addShopOrder } from '../orders/rules'
import { book } from '../wallet/rules'
import { deliver, shopItemOf } from './rules'

export const shopCalls: Calls = {
  'GET /shop/categories': ({ world, input }) => {
    const wanted = input.text('kind')
    return { items: world.shopCategories.filter(({ kind }) => !wanted || kind === wanted) }
  },

  'GET /shop/catalog': ({ world, input, user, account }) => {
    const kind = input.text('kind')
    const category = input.number('category_id')
    const found = world.catalogue
      .filter((item) => !kind || item.kind === kind)
      .filter((item) => !category || item.category_id === category)
      .toSorted((one, other) => one.sort_order - other.sort_order)
    // A page or size of 0 falls back to the default. Page 2 of size 20 takes items 20 to 39; a
    // page past the end is empty, though `total` still counts all matches.
    const page = input.number('page') || 1
    const page_size = input.number('page_size') || 20
    const items = found
      .slice((page - 1) * page_size, page * page_size)
      .map((item) => shopItemOf(world, user, account, item))
    return { total: found.length, page, page_size, items }
  },

  'POST /shop/purchase': ({ world, input, user, account }) => {
    // The uid is part of the key, so two users who send the same key don't get each other's
    // answers.
    const key = `${user.uid} ${input.text('idempotency_key')}`
    const earlier = world.purchases.get(key)
    if (earlier) return earlier

    const offers = world.catalogue.flatMap((item) =>
      shopItemOf(world, user, account, item).skus.map((sku) => ({ item, sku })),
    )
    const chosen = offers.find(({ sku }) => sku.sku_id === input.text('sku_id'))
    if (!chosen) throw new Refusal('商品不存在或已下架')
    const { item, sku } = chosen
    if (sku.user_state === 'locked') throw new Refusal(sku.lock_reason ?? '暂不可购买')
    const quantity = input.quantity()
    const pay_price = sku.price * quantity
    if (pay_price > account.zs) throw new Refusal('钻石不足')

    book(account, 'zs', -pay_price, '购买装扮', item.name)
    const { catalog_id } = item
    const { duration_days } = sku
    // Two units of 30 days give 60 days. The permanent offer has 0 days, which stays 0 for any
    // quantity, and `deliver` takes 0 as for good.
    const owned = deliver(world, account, catalog_id, duration_days * quantity)
    const purchase = { uid: user.uid, catalog_id, duration_days, quantity, pay_price }
    const { order_no } = addShopOrder(world, purchase)
    const isWorn = input.number('auto_equip') === 1
    if (isWorn) wear(world, user.uid, item.kind, catalog_id)

    // Built after `wear`, so it shows the new outfit. `equipped` is copied because the answer is
    // stored, and later changes of outfit mustn't alter it.
    const answer = {
      order_no,
      appearance: { ...account.equipped },
      inventory: { ...owned, is_permanent: owned.expire_at === '', equip_done: Number(isWorn) },
      balance: { diamond: account.zs },
    }
    // Stored only on success, so a refused purchase can be tried again with the same key.
    world.purchases.set(key, answer)
    return answer
  },
}
