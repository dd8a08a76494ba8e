import { numbersOf, readObject, rowsOf, trimmedText } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'
import type { AppearanceKind } from './kinds'
import { mapEquipped, mapInventoryItem, mapItemPage, mapPublishedItem } from './records'

const toEquipped = (answer: unknown) => ({ equipped: mapEquipped(readObject(answer)?.equipped) })

/** Where the answer doesn't say what is worn now, it has to be asked for. */
const toChange = (answer: unknown) =>
  readObject(answer)?.equipped ? toEquipped(answer) : undefined

export const getEquippedAppearance = (options?: RequestOptions) =>
  request.get('/user/appearance', options).then(toEquipped)

export const equipAppearanceItem = (
  { kind, catalogId }: { kind: AppearanceKind; catalogId: string },
  options?: RequestOptions,
) => request.post('/user/appearance/equip', { kind, catalog_id: catalogId }, options).then(toChange)

export const unequipAppearanceItem = (
  { kind }: { kind: AppearanceKind },
  options?: RequestOptions,
) => request.post('/user/appearance/unequip', { kind }, options).then(toChange)

export const getPublishedCatalog = (options?: RequestOptions) =>
  request.get('/catalog/published', { ...options, skipAuth: true }).then((answer) => {
    const { updated_at, items } = readObject(answer) ?? {}
    return { updatedAt: trimmedText(updated_at), items: rowsOf(items, mapPublishedItem) }
  })

interface InventoryQuery {
  page?: number
  pageSize?: number
  /** 0: expired items too. */
  validOnly?: 0 | 1
  category?: string
  kind?: AppearanceKind
}

export function getUserInventory(
  { page, pageSize, validOnly, category, kind }: InventoryQuery,
  options?: RequestOptions,
) {
  const paging = { page, page_size: pageSize, valid_only: validOnly }
  const filter = { category: category || undefined, kind }
  return request
    .get('/user/inventory', { ...options, params: { ...options?.params, ...paging, ...filter } })
    .then(mapItemPage(mapInventoryItem))
}

/** Rids the backpack of expired items and of coupons that can't be used any more. */
export const clearInvalidItems = (options?: RequestOptions) =>
  request
    .post('/my/clearInvalidItems', undefined, options)
    .then((answer) => numbersOf(readObject(answer) ?? {}, 'backpack_deleted', 'coupon_deleted'))
