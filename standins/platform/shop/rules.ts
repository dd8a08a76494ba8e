import type { CatalogueItem } from '../appearance/records'
import { addToInventory, isExpired } from '../appearance/rules'
import type { User } from '../people/records'
import type { Account, World } from '../world'

/** For how long an item is sold, and at what part of its price for good. */
const terms: [days: number, share: number, name: string][] = [
  [7, 0.15, '7天体验'],
  [30, 0.4, ''],
  [0, 1, ''],
]

/** What an item is to a user: "owned", "expired" or "purchasable". */
function stateOf({ inventory }: Account, { catalog_id }: CatalogueItem) {
  const owned = inventory.filter((one) => one.catalog_id === catalog_id)
  if (!owned.length) return 'purchasable'
  return owned.every(isExpired) ? 'expired' : 'owned'
}

function lockOf(world: World, { uid, level }: User, item: CatalogueItem, days: number) {
  const { min_level } = item.access
  if (level < min_level) {
    return { lock_code: 'level', lock_reason: `荣誉等级 ${min_level} 级可购买` }
  }
  const wasTried = world.shopOrders.some(
    (order) =>
      order.uid === uid && order.catalog_id === item.catalog_id && order.duration_days === days,
  )
  if (days === 7 && wasTried) return { lock_code: 'limit', lock_reason: '每人限体验一次' }
}

/** An item as the shop shows it to a user, with its offers. */
export function shopItemOf(world: World, user: User, account: Account, item: CatalogueItem) {
  const state = stateOf(account, item)
  const skus = terms.map(([duration_days, share, name]) => {
    const lock = lockOf(world, user, item, duration_days)
    return {
      sku_id: `${item.catalog_id}-${duration_days}`,
      name,
      icon_url: item.icon_url,
      acquire_type: 'purchase',
      price: Math.round(item.access.price * share),
      duration_days,
      min_level: item.access.min_level,
      limit_per_user: duration_days === 7 ? 1 : 0,
      user_state: lock ? 'locked' : state,
      ...lock,
    }
  })
  const prices = skus.map(({ price }) => price)
  const isLocked = skus.every(({ user_state }) => user_state === 'locked')
  return {
    ...item,
    min_price: Math.min(...prices),
    max_price: Math.max(...prices),
    user_state: isLocked ? 'locked' : state,
    ...(isLocked && lockOf(world, user, item, 0)),
    skus,
  }
}

const dayMs = 24 * 3_600_000

/** What is still worn lasts longer; what is owned for good stays so. */
export function deliver(world: World, account: Account, catalog_id: string, days: number) {
  const held = account.inventory.find((one) => one.catalog_id === catalog_id && !isExpired(one))
  const left = held ? Math.ceil((Date.parse(held.expire_at) - Date.now()) / dayMs) : 0
  account.inventory = account.inventory.filter((one) => one.catalog_id !== catalog_id)
  const isForGood = days === 0 || held?.expire_at === ''
  return addToInventory(world, account, catalog_id, isForGood ? 0 : left + days)
}
