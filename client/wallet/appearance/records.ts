import {
  numberOf,
  type RawRecord,
  readObject,
  readText,
  rowsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { idText } from '@/shared/utils/imUserId'

export type CatalogItem = ReturnType<typeof mapCatalogItem>
/** Something to wear, as the platform's catalogue describes it. */
export function mapCatalogItem(item: RawRecord) {
  const assets = readObject(item.package_assets)
  return {
    catalogId: idText(item.catalog_id),
    name: trimmedText(item.name),
    kind: trimmedText(item.kind),
    categoryId: item.category_id,
    tags: Array.isArray(item.tags) ? (item.tags as unknown[]) : [],
    purchaseDesc: trimmedText(item.purchase_desc),
    previewUrl: trimmedText(item.preview_url),
    previewAnimUrl: trimmedText(item.preview_anim_url),
    packageUrl: trimmedText(item.package_url),
    iconUrl: trimmedText(item.icon_url),
    /** What a chat bubble is drawn with, on either side of the chat. */
    ...(assets && {
      packageAssets: {
        left: trimmedText(assets.left),
        right: trimmedText(assets.right),
        textColor: readText(assets.text_color),
      },
    }),
  }
}

export type PublishedCatalogItem = ReturnType<typeof mapPublishedItem>
export function mapPublishedItem(item: RawRecord) {
  const access = readObject(item.access)
  return {
    ...mapCatalogItem(item),
    version: trimmedText(item.version),
    minClientVersion: trimmedText(item.min_client_version),
    sortOrder: numberOf(item.sort_order),
    ...(access && {
      access: {
        type: trimmedText(access.type),
        price: numberOf(access.price),
        currency: trimmedText(access.currency),
        minLevel: numberOf(access.min_level),
      },
    }),
  }
}

export type InventoryItem = ReturnType<typeof mapInventoryItem>
/** An item in the user's backpack. */
export const mapInventoryItem = (item: RawRecord) => ({
  ...mapCatalogItem(item),
  instanceId: idText(item.instance_id),
  expireAt: trimmedText(item.expire_at),
  isExpired: item.is_expired === true,
  isEquipped: item.is_equipped === true,
  acquiredAt: trimmedText(item.acquired_at),
  source: trimmedText(item.source),
  skuId: idText(item.sku_id),
})

export type EquippedAppearance = ReturnType<typeof mapEquipped>
/** What the user wears, by catalogue id; an empty id means nothing of that kind. */
export function mapEquipped(value: unknown) {
  const equipped = readObject(value) ?? {}
  return {
    skinId: readText(equipped.skin_id) ?? 'system',
    avatarFrameId: idText(equipped.avatar_frame_id),
    titleId: idText(equipped.title_id),
    chatBubbleId: idText(equipped.chat_bubble_id),
    entranceEffectId: idText(equipped.entrance_effect_id),
    nicknameEffectId: idText(equipped.nickname_effect_id),
    vehicleId: idText(equipped.vehicle_id),
  }
}

/** One page of a list of items. */
export const mapItemPage =
  <Item>(read: (item: RawRecord) => Item) =>
  (answer: unknown) => {
    const { total, page, page_size, items } = readObject(answer) ?? {}
    return {
      total: numberOf(total),
      page: numberOf(page, 1),
      pageSize: numberOf(page_size, 20),
      items: rowsOf(items, read),
    }
  }
