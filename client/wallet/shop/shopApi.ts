import { readObject, rowsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'
import { mapItemPage } from '../appearance/records'
import {
  mapPurchase,
  mapShopCatalogItem,
  mapShopCategory,
  type ShopPurchaseRequest,
} from './records'

export const getShopCategories = (kind?: string, options?: RequestOptions) =>
  request
    .get('/shop/categories', { ...options, params: { ...options?.params, kind } })
    .then((answer) => ({ items: rowsOf(readObject(answer)?.items, mapShopCategory) }))

interface ShopCatalogQuery {
  kind?: string
  categoryId?: number
  page?: number
  pageSize?: number
}

export function getShopCatalog(
  { kind, categoryId, page, pageSize }: ShopCatalogQuery,
  options?: RequestOptions,
) {
  const query = { kind: kind || undefined, category_id: categoryId, page, page_size: pageSize }
  return request
    .get('/shop/catalog', { ...options, params: { ...options?.params, ...query } })
    .then(mapItemPage(mapShopCatalogItem))
}

export const purchaseShopItem = (
  { skuId, quantity, payType, idempotencyKey, autoEquip }: ShopPurchaseRequest,
  options?: RequestOptions,
) =>
  request
    .post(
      '/shop/purchase',
      {
        sku_id: skuId,
        quantity,
        pay_type: payType,
        idempotency_key: idempotencyKey || undefined,
        auto_equip: autoEquip === undefined ? undefined : Number(autoEquip),
      },
      options,
    )
    .then(mapPurchase)
