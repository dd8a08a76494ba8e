import { computed, ref, shallowRef, toValue } from 'vue'
import { buildPayParams, type PayParams } from '@/client/core/api/currency'
import { type RawRecord, readPositiveInteger, trimmedText } from '@/client/core/api/readers'
import {
  getTalentRequestDetail,
  requestIdOf,
  type TalentRequest,
} from '@/client/core/api/talentRequest'
import { type AcceptOrderHallHandlers, AcceptOrderHallOwner } from '@/client/core/hall/state'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { attempt } from '@/client/core/http/attempt'
import { onceOnline } from '@/client/core/http/onceOnline'
import { getRequestErrorMessage, isRefusedByServer } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { scalarText } from '@/client/core/im/customMessage'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { useRecordedSend } from '@/client/core/payment/useRecordedSend'
import { useUserStore } from '@/client/core/stores/user'
import { useAcceptOrderHall } from '@/client/desk/hall/useAcceptOrderHall'
import { requiredTalentCountOf } from '../domain/clubOrderFilters'
import { orderPlacedText } from '../domain/labels'
import { TalentRequestStatus } from '../domain/orderStatus'
import {
  addRequestPrice,
  cancelTalentRequest,
  type SelectTalentsPayload,
  selectRequestTalents,
} from '../orderingApi'
import { useActiveRequestStore } from './activeRequestStore'
import type { PlaceOrderFlowOptions, SelectResult } from './flowOptions'
import { findOpenRequest } from './openRequest'
import { findOrderOfRequest } from './orderOfRequest'
import { publishRequest } from './publishRequest'
import { storedDeadline } from './requestDeadline'
import { type RequestWait, startRequestWait } from './requestWait'
import { unlessEmpty } from './selection'
import { usePublishedDraft } from './usePublishedDraft'
import { useTakerSelection } from './useTakerSelection'

export type { PlaceOrderFlowOptions } from './flowOptions'
export type { TeammatePickState } from './selection'
export type { AcceptedTalent } from './takers'
export type { AllocationTarget } from './useTakerSelection'

const warn = failureWarner(createLogger('自助下单'))

/** A talent request from its form to the order, for one screen. Failures are told by toasts. */
export function useClubPlaceOrderFlow(options: PlaceOrderFlowOptions) {
  const { imOwner = AcceptOrderHallOwner.PLACE_ORDER, joinHallWhileIdle = true } = options
  const hall = useAcceptOrderHall()
  const activeRequest = useActiveRequestStore()
  const draft = usePublishedDraft(options)

  const pageMode = ref<'form' | 'waiting' | 'success' | 'wrong_club'>('form')
  const submitting = ref(false)
  const cancelling = ref(false)
  const addingPrice = ref(false)
  const currentRequestId = ref(0)
  const requestDetail = shallowRef<RawRecord | null>(null)
  const wrongClubName = ref('')
  const csBlockRequest = shallowRef<TalentRequest | null>(null)
  const successOrderNo = ref('')
  const successTotalPrice = ref('')

  const requiredTalentCount = computed(() =>
    requiredTalentCountOf(options.form.companionTypeId, toValue(options.companionOptions)),
  )
  const takers = useTakerSelection({ requestDetail, requiredTalentCount })
  const { adoptTakers, addTaker, withdrawTaker, clearTakers, chosen, ...selection } = takers

  /** Closed and gone as soon as the request is over or the screen is. */
  const wait = shallowRef<RequestWait>()
  /** Nobody pays a price that isn't shown yet. */
  const isPriceShown = computed(() => !addingPrice.value && wait.value?.isPriceKnown.value === true)
  const canConfirmSelect = computed(() => selection.canConfirmSelect.value && isPriceShown.value)
  const publishedAudioRoomId = ref(0)
  const audioRoomId = computed(
    () => readPositiveInteger(requestDetail.value?.audio_room_id) ?? publishedAudioRoomId.value,
  )
  let lockedPayment: PayParams | null = null
  let beginnings = 0
  const sendRecorded = useRecordedSend('raise', wait)

  /** What began last decides what the screen shows; the answer tells whether that still holds. */
  function begin(): () => boolean {
    const own = ++beginnings
    return () => own === beginnings
  }

  const isWaitingFor = (requestId: number | undefined) =>
    wait.value !== undefined && requestId === currentRequestId.value

  function lookAgain(requestId = currentRequestId.value): void {
    if (isWaitingFor(requestId)) void wait.value?.refreshRequestDetail()
  }

  const hallHandlers: AcceptOrderHallHandlers = {
    onAcceptEvent: lookAgain,
    onAccept: (talent) => {
      if (isWaitingFor(talent.request_id)) addTaker(talent)
    },
    onCancelAccept: ({ request_id, talent_uid }) => {
      if (isWaitingFor(request_id)) withdrawTaker(talent_uid, wait.value?.lastLook() ?? 0)
    },
    onAddPrice: ({ request_id }) => {
      if (isWaitingFor(request_id)) void wait.value?.refreshPrice()
    },
  }

  const joinHall = () => hall.joinAcceptOrderRoom(toValue(options.clubId), imOwner, hallHandlers)
  const leaveHall = () =>
    hall.unregisterAcceptOrderHandlers(imOwner).catch(warn('离开接单大厅失败'))

  async function bootstrapForClub(): Promise<void> {
    const isCurrent = begin()
    const clubId = toValue(options.clubId)
    pageMode.value = 'form'
    if (!clubId) return
    const resumedId = options.pendingRequestId?.() ?? 0
    if (resumedId > 0) return enterWaiting(resumedId)

    const again = () => isCurrent() && bootstrapForClub()
    const found = await findOpenRequest(options).catch((failure) => void onceOnline(failure, again))
    if (!found || !isCurrent()) return
    const { pending, blocking = null } = found
    csBlockRequest.value = blocking
    if (blocking) return
    const pendingClubId = readPositiveInteger(pending?.club_id) ?? clubId
    if (pending && pendingClubId !== clubId) {
      wrongClubName.value = trimmedText(pending.club_name) || '其他俱乐部'
      pageMode.value = 'wrong_club'
      return
    }
    const pendingId = requestIdOf(pending ?? {})
    if (pending && pendingId) return enterWaiting(pendingId, pending)
    if (joinHallWhileIdle) await joinHall().catch(warn('连接接单大厅失败'))
  }

  async function enterWaiting(
    requestId: number,
    record?: RawRecord,
    payment = draft.payment(),
  ): Promise<void> {
    closeWait()
    clearTakers()
    lockedPayment = payment
    // Published elsewhere it is paid by diamonds, whatever cards are read later.
    options.onPaymentLocked?.(payment ?? buildPayParams())
    currentRequestId.value = requestId
    requestDetail.value = record ?? null
    pageMode.value = 'waiting'

    const sendCancel = options.cancelRequest ?? cancelTalentRequest
    const flow = { requestId: currentRequestId, submitting, cancelling, sendCancel }
    const opened = startRequestWait(record, { ...flow, onDetail, onEnd })
    wait.value = opened
    const joined = joinHall().catch(() => {
      if (wait.value !== opened) return
      showToast('需求已发布，接单大厅连接失败，正在通过详情轮询刷新', 'warning')
    })
    await Promise.all([joined, opened.refreshRequestDetail()])
  }

  function onDetail(detail: RawRecord, look: number): void {
    currentRequestId.value = requestIdOf(detail) || currentRequestId.value
    requestDetail.value = detail
    adoptTakers(detail, look)
  }

  function onEnd(message: string, status?: number): void {
    showToast(message, 'info')
    resetToForm({ restoreDraft: status !== TalentRequestStatus.SELECTED })
  }

  function closeWait(): void {
    wait.value?.close()
    wait.value = undefined
  }

  async function submitRequest(): Promise<void> {
    if (submitting.value) return
    if (csBlockRequest.value) {
      showToast('客服已代下单，请耐心等待客服下单完成', 'warning')
      return
    }
    const isCurrent = begin()
    submitting.value = true
    const published = await publish(isCurrent).finally(() => {
      submitting.value = false
    })
    if (!published || !isCurrent()) return
    if (published === 'exists') return bootstrapForClub()
    const { requestId, record, payment } = published
    publishedAudioRoomId.value = record.audio_room_id ?? 0
    await enterWaiting(requestId, record, payment)
  }

  async function publish(isCurrent: () => boolean) {
    const isRefused = (await options.beforeSubmit?.('publish')) === false
    return isRefused || !isCurrent() ? undefined : publishRequest(options, draft)
  }

  async function cancelRequest(): Promise<void> {
    if (!wait.value) {
      showToast('未找到进行中的需求单', 'error')
      return
    }
    if (cancelling.value || submitting.value) return
    cancelling.value = true
    await wait.value.cancel()
    cancelling.value = false
  }

  async function addPrice(amount: number): Promise<void> {
    const raised = wait.value
    if (!raised) {
      showToast('未找到进行中的需求单', 'error')
    } else if (!Number.isFinite(amount) || amount < 1) {
      showToast('请输入有效的加价金额', 'error')
    } else if (!addingPrice.value) {
      addingPrice.value = true
      const body = { request_id: currentRequestId.value, add_price: amount }
      const raise = sendRecorded(body, () => addRequestPrice(body, { silent: true }), {
        read: async () => [await getTalentRequestDetail(body.request_id, { silent: true })],
        keyOf: ({ add_price = 0 }) => add_price,
        isIt: ({ add_price = 0 }, earlier) => earlier.has(add_price - amount),
      })
      await attempt(raise, { done: '加价成功', failed: '加价失败' })
      await raised.refreshPrice()
      addingPrice.value = false
    }
  }

  async function confirmSelectTalents(
    talentPrices: SelectTalentsPayload['talent_prices'] = [],
    unitPrices: SelectTalentsPayload['unit_prices'] = [],
    couponId = 0,
  ): Promise<void> {
    const opened = wait.value
    const isBusy = submitting.value || cancelling.value
    if (!opened || isBusy || !canConfirmSelect.value) return
    submitting.value = true
    try {
      await pay(opened, {
        talent_prices: unlessEmpty(talentPrices),
        unit_prices: unlessEmpty(unitPrices),
        coupon_id: couponId > 0 ? couponId : undefined,
      })
      submitting.value = false
    } catch (failure) {
      submitting.value = false
      // The order may be placed although its answer is lost; then the request says so.
      const isRefused = isRefusedByServer(failure)
      if (!isRefused) await opened.refreshRequestDetail()
      if (!isRefused && opened !== wait.value) return
      showToast(getRequestErrorMessage(failure, '选人下单失败'), 'error')
    }
  }

  async function pay(opened: RequestWait, prices: Partial<SelectTalentsPayload>): Promise<void> {
    if ((await options.beforeSubmit?.('select')) === false) return
    // By now the screen may have gone, or a talent.
    if (opened !== wait.value || !canConfirmSelect.value) return
    const request_id = currentRequestId.value
    const payment = lockedPayment ?? toValue(options.paymentParams)
    const { selectTalents = sendChoice } = options
    const result = await selectTalents({ request_id, ...chosen(), ...payment, ...prices })
    forgetRequest(request_id)
    draft.write(null)
    if (opened === wait.value) return showSuccess(result)
    // Whoever has left the screen meanwhile has paid all the same.
    if (options.selectTalents) return
    showToast(orderPlacedText(scalarText(result?.order_no)), 'success')
    void useUserStore().updateBalance()
  }

  async function showSuccess(result: SelectResult): Promise<void> {
    closeWait()
    void leaveHall()
    if (options.onSelectSuccess) {
      // Whatever the screen does about it, the order is placed.
      return options.onSelectSuccess(result).catch(warn('选人成功后处理失败'))
    }
    successOrderNo.value = scalarText(result?.order_no)
    successTotalPrice.value = scalarText(result?.pay_price) || scalarText(result?.total_price)
    pageMode.value = 'success'
  }

  function forgetRequest(requestId: number): void {
    activeRequest.consumeIfMatch(requestId)
    storedDeadline(requestId).forget()
  }

  function resetToForm({ restoreDraft = false } = {}): void {
    closeWait()
    forgetRequest(currentRequestId.value)
    lockedPayment = null
    options.onPaymentLocked?.(null)
    currentRequestId.value = 0
    requestDetail.value = null
    publishedAudioRoomId.value = 0
    clearTakers()
    successOrderNo.value = ''
    successTotalPrice.value = ''
    wrongClubName.value = ''
    csBlockRequest.value = null

    const published = restoreDraft ? draft.read() : null
    if (published) {
      options.onRestoreFormDraft?.(published)
    } else {
      draft.write(null)
      options.onResetForm?.()
    }
    pageMode.value = 'form'
    if (!joinHallWhileIdle) void leaveHall()
  }

  async function teardown(): Promise<void> {
    begin()
    closeWait()
    await leaveHall()
  }

  return {
    pageMode,
    submitting,
    cancelling,
    addingPrice,
    hallJoining: hall.joining,
    /** 0 without a request. */
    currentRequestId,
    requestDetail,
    requestRemainingSeconds: computed(() => wait.value?.remainingSeconds.value ?? 0),
    /** 0 without an audition. */
    audioRoomId,
    /** Whose club has the customer's open request, in the mode "wrong_club". */
    wrongClubName,
    /** What customer service has published for the customer, who can publish nothing until then. */
    csBlockRequest,
    successOrderNo,
    successTotalPrice,
    requiredTalentCount,
    ...selection,
    canConfirmSelect,

    /** Form or waiting: by what the customer has open. */
    bootstrapForClub,
    /** Before a payment: the price may have changed without a signal. */
    readRequestDetail: async () => wait.value?.readRequestDetail(),
    submitRequest,
    cancelRequest,
    addPrice,
    confirmSelectTalents,
    resetToForm,
    /** When the screen goes. */
    teardown,
  }
}

const sendChoice = (choice: SelectTalentsPayload): Promise<SelectResult> =>
  selectRequestTalents(choice, { skipErrorToast: true }).catch(
    afterLostAnswer(() => findOrderOfRequest(choice.request_id)),
  )
