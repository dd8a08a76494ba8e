import { tryOnScopeDispose, until, useIntervalFn, whenever } from '@vueuse/core'
import { computed, proxyRefs, reactive, ref } from 'vue'
import { readFirstText, readPositiveInteger } from '@/client/core/api/readers'
import { getUnfinishedTalentRequests } from '@/client/core/api/talentRequest'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { whileOnline } from '@/client/core/http/onceOnline'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { useUserStore } from '@/client/core/stores/user'
import type { ClubPlaceOrderDraft } from '@/shared/settings/accountMemorySchema'
import { isolated } from '@/shared/utils/isolated'
import { requestTotalPrice } from '../domain/totals'
import { useClubStoreCardPayment } from '../payment/useClubStoreCardPayment'
import { useClubPlaceOrderFlow } from '../request/useClubPlaceOrderFlow'
import { useVoucherSelection } from '../vouchers/useVoucherSelection'
import { useClubPlaceOrderForm } from './useClubPlaceOrderForm'

/** A form that nobody has published yet: its customer may just look at the prices. */
let left: { uid?: number; form: ClubPlaceOrderDraft } | undefined

/** A customer's request to one club: its form, how it is paid, and what becomes of it. */
export function useSelfOrder(clubId: number) {
  const user = useUserStore()
  const account = useAccountMemory()
  const order = reactive(useClubPlaceOrderForm({ clubId }))
  const payment = reactive(useClubStoreCardPayment({ clubId }))
  const flow = proxyRefs(
    useClubPlaceOrderFlow({
      clubId,
      form: order.form,
      companionOptions: () => order.companionOptions,
      paymentParams: () => payment.paymentParams,
      beforeSubmit: isDueAsShown,
      onPaymentLocked: payment.lockPayment,
      onResetForm() {
        order.resetForm()
        // The request may have been paid, here or on another device.
        void loadMoney()
      },
      onCaptureFormDraft: captureForm,
      onRestoreFormDraft: restoreForm,
    }),
  )

  function captureForm(): ClubPlaceOrderDraft {
    const { selectedCardId, paymentParams } = payment
    return { ...order.captureDraft(), selectedCardId, payType: paymentParams.pay_type }
  }

  function restoreForm(draft: ClubPlaceOrderDraft): void {
    order.applyDraft(draft)
    payment.selectCard(draft.selectedCardId)
  }

  function isDueAsShown(kind: 'publish' | 'select'): Promise<boolean> {
    return kind === 'publish'
      ? payment.isDueAsShown(() => formPrice.value)
      : payment.isDueAsShown(() => payTotal.value, flow.readRequestDetail)
  }

  const formPrice = computed(() => payment.priceToPay(order.referencePrice))
  const payTotal = computed(() =>
    payment.priceToPay(requestTotalPrice(flow.requestDetail, flow.companionCount)),
  )
  const storeCardNote = computed(() => {
    const card = payment.selectedCard
    return card && `使用店存卡「${isolated(card.card_name)}」${card.discount ?? 100}% 折扣`
  })
  const isWaiting = () => flow.pageMode === 'waiting'
  const vouchers = reactive(
    useVoucherSelection({
      getClubId: () => clubId,
      getPayAmount: () => payTotal.value,
      enabled: isWaiting,
    }),
  )
  onFailedChange(['/talent/selectTalents'], vouchers.refresh)
  // No voucher is taken over into the next request.
  whenever(() => !isWaiting(), vouchers.reset)

  /** As the audition room shows the customer. */
  const buyer = computed(() => {
    const { user_nickname, buyer_nickname, user_avatar, buyer_avatar } = flow.requestDetail ?? {}
    return {
      nickname: readFirstText(user_nickname, buyer_nickname, user.profile?.nickname),
      avatar: readFirstText(user_avatar, buyer_avatar, user.profile?.avatar),
    }
  })
  const buyerUid = computed(() => {
    const { buyer_uid, uid } = flow.requestDetail ?? {}
    return readPositiveInteger(buyer_uid ?? uid) ?? user.profile?.uid ?? 0
  })

  const loadMoney = () => Promise.allSettled([payment.loadCards(), user.updateBalance()])

  const latest = latestOnly()
  /** Until it is known whether the customer has a request open. */
  const starting = ref(true)
  async function start(): Promise<void> {
    // How an open request was to be paid is known only then; a window may begin with this page.
    const remembered = until(() => account.hydrated).toBe(true, { timeout: 5000 })
    const loaded = Promise.allSettled([order.loadFilters(), loadMoney(), remembered])
    // Meanwhile the page may have gone, or a quick customer have published.
    if ((await latest(loaded)) && flow.pageMode === 'form' && !flow.submitting) {
      const begun = left?.uid === user.profile?.uid ? left?.form : undefined
      left = undefined
      if (begun?.clubId === clubId && !order.selectedGameId) restoreForm(begun)
      await flow.bootstrapForClub()
    }
    starting.value = false
  }
  void start()

  /** The customer has a request open that keeps them from ordering here. */
  const isBarred = computed(() => flow.csBlockRequest !== null || flow.pageMode === 'wrong_club')
  async function lookForEnd(): Promise<void> {
    if (!isBarred.value) return
    const { list } = await getUnfinishedTalentRequests(undefined, { silent: true })
    if (list.length === 0 && isBarred.value) await flow.bootstrapForClub()
  }
  useIntervalFn(whileOnline(lookForEnd), 3000)

  tryOnScopeDispose(() => {
    if (flow.pageMode === 'form' && order.selectedGameId) {
      left = { uid: user.profile?.uid, form: captureForm() }
    }
    void flow.teardown()
  })

  return {
    order,
    payment,
    flow,
    formPrice,
    payTotal,
    storeCardNote,
    vouchers,
    buyer,
    buyerUid,
    starting,
    isBarred,
  }
}
