/*
 * Answers the calls about what users own and wear. The reading calls filter or pass on data of the
 * world and the account; equip and unequip check the request here, then leave the change and the
 * news to the rooms to wear. Expiry is worked out at the time of the call, so an item can run out
 * without any call touching it.
 */
import { type Calls, open, Refusal } from '../api/call'
import { statusOf } from '../vouchers/rules'
import { isExpired, slots, wear } from './rules'
import { inventoryItemOf } from './views'

export const appearanceCalls: Calls = {
  'GET /catalog/published': open(({ world }) => ({
    updated_at: '2026-01-01 00:00:00',
    items: world.catalogue,
  })),

  'GET /user/appearance': ({ account }) => ({ equipped: account.equipped }),

  'GET /user/inventory': ({ world, input, account }) => {
    const kind = input.text('kind')
    const items = account.inventory
      .map((owned) => inventoryItemOf(world, account, owned))
      .filter((item) => !kind || item.kind === kind)
      .filter((item) => !input.number('valid_only') || !item.is_expired)
    // Zero falls back to 20. The total counts what passed the filters, before the cut to one page.
    const page_size = input.number('page_size') || 20
    return { total: items.length, page: 1, page_size, items: items.slice(0, page_size) }
  },

  'POST /user/appearance/equip': ({ world, input, user, account }) => {
    const [kind, catalog_id] = [input.text('kind'), input.text('catalog_id')]
    const item = world.catalogue.find((one) => one.catalog_id === catalog_id && one.kind === kind)
    // One unexpired copy is enough, even if another copy of the same item has run out.
    const isOwned = account.inventory.some(
      (owned) => owned.catalog_id === catalog_id && !isExpired(owned),
    )
    if (!item || !isOwned) throw new Refusal('装扮不存在或已过期')
    return wear(world, user.uid, item.kind, catalog_id)
  },

  'POST /user/appearance/unequip': ({ world, input, user }) => {
    // Searching the keys of slots narrows the text to a known kind, so wear can't write to a slot
    // that doesn't exist.
    const kind = (Object.keys(slots) as (keyof typeof slots)[]).find(
      (kind) => kind === input.text('kind'),
    )
    if (!kind) throw new Refusal('装扮类型不存在')
    return wear(world, user.uid, kind)
  },

  'POST /my/clearInvalidItems': ({ world, account }) => {
    // Keeps the old arrays: filter makes new ones, and the difference in length is the number
    // deleted.
    const { inventory, vouchers } = account
    account.inventory = inventory.filter((owned) => !isExpired(owned))
    account.vouchers = vouchers.filter((voucher) => statusOf(world, voucher) === 1)
    return {
      backpack_deleted: inventory.length - account.inventory.length,
      coupon_deleted: vouchers.length - account.vouchers.length,
    }
  },
}
