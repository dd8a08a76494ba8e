import { DIAMOND, PayType } from '@/client/core/api/currency'
import { readNumber, readText, trimmedText } from '@/client/core/api/readers'
import { firstOrderDetail } from '@/client/ordering/domain/orderRecords'
import { OrderStatus, orderStatusLabel } from '@/client/ordering/domain/orderStatus'
import { formatOrderTime } from './orderTimes'
import { firstAmount, firstText, orderFields } from './rowFields'
import type { OrderRecord } from './schema'
import type { UserOrderItem } from './userOrderItem'

export type ShopOrderDetail = ReturnType<typeof toShopDetail>
function toShopDetail(order: OrderRecord) {
  const detail = firstOrderDetail(order.detail)
  const catalogName = readText(detail?.catalog_name) ?? readText(order.body) ?? '商城装扮'
  const payType = order.pay_type ?? readNumber(detail?.pay_type) ?? PayType.DIAMOND
  const payTypeName = payType === PayType.STORE_CARD ? '店存卡' : DIAMOND.name
  return {
    catalogId: trimmedText(detail?.catalog_id),
    catalogName,
    skuName: readText(detail?.name) ?? catalogName,
    kindName: readText(detail?.kind_name) ?? '头像框',
    previewUrl: readText(detail?.preview_url) ?? readText(order.cover),
    previewAnimUrl: readText(detail?.preview_anim_url),
    /** 0: for good. */
    durationDays: readNumber(detail?.duration_days) ?? 0,
    quantity: order.quantity ?? readNumber(detail?.quantity) ?? 1,
    payType,
    payTypeName: readText(order.pay_type_name) ?? payTypeName,
    expireAtAfter: readText(detail?.expire_at_after),
  }
}

export function mapShopOrderRow(order: OrderRecord): UserOrderItem {
  const { order_price, pay_price, status, finish_time, pay_time } = order
  const amount = firstOrderDetail(order.detail)?.amount
  const shopDetail = toShopDetail(order)
  const statusLabel = status === OrderStatus.COMPLETED ? '交易成功' : orderStatusLabel(status)
  return {
    ...orderFields(order),
    listKind: 'shop-order',
    orderName: shopDetail.catalogName,
    guildName: '商城装扮',
    companionName: '',
    companionAvatar: '',
    coverUrl: shopDetail.previewUrl,
    price: firstAmount(amount, order_price),
    priceUnit: shopDetail.payTypeName,
    quantity: shopDetail.quantity,
    quantityUnit: '件',
    actualPayment: firstAmount(pay_price, order_price, amount),
    detailStatus: null,
    statusText: firstText(order.status_name, statusLabel),
    completeTime: formatOrderTime(readText(finish_time) ?? pay_time),
    roomId: 0,
    chatPayload: null,
    shopDetail,
  }
}
