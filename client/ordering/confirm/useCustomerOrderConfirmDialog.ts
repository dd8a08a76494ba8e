import { ref } from 'vue'
import type { RawRecord } from '@/client/core/api/readers'
import { pending, tellPending } from '@/client/core/pending'
import type { CsOrderPayload } from '@/client/desk/signals/csOrderSignals'
import type { UserOrderItem } from '@/client/orders/records/userOrderItem'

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

const open = () => tellPending('确认订单')

/** For `CustomerConfirmOrderDialog` and `CustomerRenewOrderConfirmDialog`, and what opens them. */
export const useCustomerOrderConfirmDialog = pending((_options: { onConfirmed?: () => void }) => ({
  open: ref(false),
  clubId: ref<number>(),
  payload: ref<CustomerConfirmPayload>(),
  openFromUserProfileOrder: (_row: UserOrderItem): void => open(),
  openFromTalentOrder: (_row: TalentOrderItem): void => open(),
  openFromCsPayload: (_order: CsOrderPayload, _clubId?: number): void => open(),
  reset(): void {},
  handleConfirmed(): void {},

  renewOpen: ref(false),
  renewClubId: ref<number>(),
  renewPayload: ref<CsOrderPayload>(),
  openFromRenewPayload: (_renewal: CsOrderPayload, _clubId?: number): void => open(),
  resetRenew(): void {},
  handleRenewConfirmed(): void {},
}))
