import {
  numberOf,
  type RawRecord,
  readObject,
  readText,
  rowsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { idText } from '@/shared/utils/imUserId'
import { mapCatalogItem, mapEquipped } from '../appearance/records'

/** What the shop says of an item or of one of its offers to this user. */
const mapShopState = (record: RawRecord) => ({
  /** "purchasable", "owned", "expired" or "locked". */
  userState: readText(record.user_state) ?? 'locked',
  lockCode: trimmedText(record.lock_code),
  lockReason: trimmedText(record.lock_reason),
})

export type CatalogSku = ReturnType<typeof mapCatalogSku>
/** One offer of an item: a price for a number of days. */
export const mapCatalogSku = (sku: RawRecord) => ({
  skuId: idText(sku.sku_id),
  name: trimmedText(sku.name),
  iconUrl: trimmedText(sku.icon_url),
  acquireType: trimmedText(sku.acquire_type),
  price: numberOf(sku.price),
  currency: 'diamond' as const,
  durationDays: numberOf(sku.duration_days),
  minLevel: numberOf(sku.min_level),
  limitPerUser: numberOf(sku.limit_per_user),
  saleStartAt: trimmedText(sku.sale_start_at),
  saleEndAt: trimmedText(sku.sale_end_at),
  ...mapShopState(sku),
})

export type ShopCatalogItem = ReturnType<typeof mapShopCatalogItem>
export const mapShopCatalogItem = (item: RawRecord) => ({
  ...mapCatalogItem(item),
  kind: readText(item.kind) ?? 'avatarFrame',
  minPrice: numberOf(item.min_price),
  maxPrice: numberOf(item.max_price),
  ...mapShopState(item),
  skus: rowsOf(item.skus, mapCatalogSku),
})

export type ShopCategory = ReturnType<typeof mapShopCategory>
export const mapShopCategory = (category: RawRecord) => ({
  categoryId: numberOf(category.category_id),
  kind: readText(category.kind) ?? 'avatarFrame',
  name: trimmedText(category.name),
  sortOrder: numberOf(category.sort_order),
})

export interface ShopPurchaseRequest {
  skuId: string
  quantity?: number
  payType?: number
  /** The same key again repeats the answer, not the payment. */
  idempotencyKey?: string
  autoEquip?: boolean
}

export type ShopPurchaseResult = ReturnType<typeof mapPurchase>
export function mapPurchase(value: unknown) {
  const purchase = readObject(value) ?? {}
  const inventory = readObject(purchase.inventory) ?? {}
  return {
    appearance: mapEquipped(purchase.appearance),
    orderNo: idText(purchase.order_no),
    inventory: {
      instanceId: idText(inventory.instance_id),
      catalogId: idText(inventory.catalog_id),
      expireAt: trimmedText(inventory.expire_at),
      isPermanent: inventory.is_permanent === true,
      equipDone: numberOf(inventory.equip_done) === 1,
    },
    balance: { diamond: numberOf(readObject(purchase.balance)?.diamond) },
  }
}
