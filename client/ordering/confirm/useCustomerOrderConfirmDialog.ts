import { ref, shallowRef } from 'vue'
import { numberOf, type RawRecord, trimmedText } from '@/client/core/api/readers'
import type { CsOrderPayload } from '@/client/desk/signals/csOrderSignals'
import type { UserOrderItem } from '@/client/orders/records/userOrderItem'
import { positiveOr } from '../domain/quantities'
import { firstAmountOf } from '../domain/totals'

/** What the customer confirms and pays. */
export interface CustomerConfirmPayload {
  order_no: string
  body: string
  /** With its unit. */
  quantity?: string
  /** Before any discount. */
  order_price: number
}

/** A row of the order drawer. */
interface TalentOrderItem {
  clubId?: number
  orderNo: string
  title: string
  quantity: string
  /** As the server sent it. */
  raw: RawRecord
}

/** Which order one dialog shows. */
function useOpenOrder<Payload extends { order_no: string }>(
  onConfirmed?: (orderNo: string) => void,
) {
  const open = ref(false)
  const clubId = ref<number>()
  const payload = shallowRef<Payload>()

  function show(shown: Payload, ...clubIds: (number | undefined)[]): void {
    payload.value = shown
    clubId.value = clubIds.find((id) => positiveOr(id, 0))
    open.value = true
  }

  function reset(): void {
    open.value = false
    clubId.value = undefined
    payload.value = undefined
  }

  /** A late answer leaves an order alone that was opened meanwhile. */
  function handleConfirmed(orderNo: string): void {
    if (payload.value?.order_no === orderNo) reset()
    onConfirmed?.(orderNo)
  }

  return { open, clubId, payload, show, reset, handleConfirmed }
}

/** For `CustomerConfirmOrderDialog` and `CustomerRenewOrderConfirmDialog`, and what opens them. */
export function useCustomerOrderConfirmDialog({
  onConfirmed,
}: {
  onConfirmed?: (orderNo: string) => void
}) {
  const { show, ...order } = useOpenOrder<CustomerConfirmPayload>(onConfirmed)
  const renewal = useOpenOrder<CsOrderPayload>(onConfirmed)

  return {
    ...order,
    openFromUserProfileOrder: (row: UserOrderItem): void => show(payloadOfRow(row), row.clubId),
    openFromTalentOrder: (row: TalentOrderItem): void =>
      show(payloadOfTalentOrder(row), row.clubId),
    openFromCsPayload: (sent: CsOrderPayload, fallbackClubId?: number): void => {
      const { order_no, body, quantity, order_price, club_id } = sent
      const payload = { order_no, body, quantity: quantity || undefined, order_price }
      show(payload, club_id, fallbackClubId)
    },

    renewOpen: renewal.open,
    renewClubId: renewal.clubId,
    renewPayload: renewal.payload,
    openFromRenewPayload: (sent: CsOrderPayload, fallbackClubId?: number): void =>
      renewal.show(sent, sent.club_id, fallbackClubId),
    resetRenew: renewal.reset,
    handleRenewConfirmed: renewal.handleConfirmed,
  }
}

function payloadOfRow(row: UserOrderItem): CustomerConfirmPayload {
  const { productTitle, productSubtitle, quantity, quantityUnit } = row
  const product = [productTitle, productSubtitle].filter(Boolean).join(': ')
  return {
    order_no: row.orderNo,
    body: trimmedText(row.orderBody) || (productTitle && product) || row.orderName,
    quantity: quantity ? `${quantity}${quantityUnit}` : undefined,
    order_price: numberOf(row.actualPayment),
  }
}

function payloadOfTalentOrder({ orderNo, title, quantity, raw }: TalentOrderItem) {
  return {
    order_no: orderNo,
    body: trimmedText(raw.body) || title,
    quantity,
    order_price: firstAmountOf(raw, 'pay_price', 'total_price', 'order_price', 'price') ?? 0,
  }
}
