import type { MaybeRefOrGetter } from 'vue'
import type { PayParams } from '@/client/core/api/currency'
import type { RawRecord } from '@/client/core/api/readers'
import type { AcceptOrderHallOwner } from '@/client/core/hall/state'
import type { RequestOptions } from '@/client/core/http/request'
import type { ClubPlaceOrderDraft, PlaceOrderForm } from '@/shared/settings/accountMemorySchema'
import type { CompanionOption } from '../domain/companionTypes'
import type { CreateRequestResult, SelectTalentsPayload } from '../orderingApi'

export interface SelectResult {
  order_no?: string
  pay_price?: number
  total_price?: number
}

export interface PlaceOrderFlowOptions {
  clubId: MaybeRefOrGetter<number>
  /** Reactive. */
  form: PlaceOrderForm
  companionOptions?: MaybeRefOrGetter<readonly CompanionOption[]>
  paymentParams?: MaybeRefOrGetter<PayParams>
  /** As whom the flow joins the club's hall; a customer when absent. */
  imOwner?: AcceptOrderHallOwner
  /** Also in the hall while the form shows; so unless false. */
  joinHallWhileIdle?: boolean
  /** The form outlives the client; so unless false. */
  persistDraft?: boolean

  /** The screen's last word before anything is published or paid; false refuses. */
  beforeSubmit?: (kind: 'publish' | 'select') => Promise<boolean>
  onCaptureFormDraft?: () => ClubPlaceOrderDraft
  onRestoreFormDraft?: (draft: ClubPlaceOrderDraft) => void
  onResetForm?: () => void
  /** A published request is paid the way it was published; null lets the customer choose again. */
  onPaymentLocked?: (payment: PayParams | null) => void

  // In place of what the flow does for a customer who orders for themselves:
  /** A request to go on with; 0 for none. */
  pendingRequestId?: () => number
  loadPendingRequest?: () => Promise<RawRecord | null>
  createRequest?: () => Promise<Partial<CreateRequestResult>>
  cancelRequest?: (requestId: number, options: RequestOptions) => Promise<unknown>
  selectTalents?: (choice: SelectTalentsPayload) => Promise<SelectResult>
  onSelectSuccess?: (result: SelectResult) => Promise<void>
}
