import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { formatNumber, PayType } from '@/client/core/api/currency'
import { readPositiveInteger } from '@/client/core/api/readers'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { createLogger } from '@/client/core/log/logger'
import { sendKeyed } from '@/client/core/payment/sendKeyed'
import { useUserStore } from '@/client/core/stores/user'
import { isolated } from '@/shared/utils/isolated'
import { randomId } from '@/shared/utils/requestId'
import { sendGift } from './giftApi'
import { useGiftShelf } from './giftShelf'
import { giftPriceOf } from './records'

interface GiftCandidate {
  uid: number
  nickname: string
  avatar?: string
}

/** Who can be given something from the panel. */
export type GiftTarget =
  | ({ kind: 'user'; roomId?: string } & GiftCandidate)
  | {
      kind: 'room-all'
      /** A function is asked anew whenever the panel shows them. */
      candidates: readonly GiftCandidate[] | (() => readonly GiftCandidate[])
      roomId?: string
    }

const logger = createLogger('礼物面板')
const tooFewDiamonds = /余额不足|钻石不足|insufficient/i

let recharge: (() => void) | null = null

/** How the panel's user gets more diamonds; where that can't be done, the panel closes. */
export function setGiftRechargeHandler(handler: (() => void) | null): void {
  recharge = handler
}

export const openGiftPanel = (target: GiftTarget): void => useGiftPanel().openGiftPanel(target)

/** The window's one panel in which gifts are chosen and sent. */
export const useGiftPanel = defineStore('giftPanel', () => {
  const user = useUserStore()
  const { loadShelf, ...shelf } = useGiftShelf()
  const { activeCategoryId, selectedGift, loadGifts } = shelf

  const open = ref(false)
  const target = shallowRef<GiftTarget | null>(null)
  const selectedTargetUid = ref<number | null>(null)
  const quantity = ref(1)
  const sending = ref(false)
  /** Rises with each gift that the user has sent. */
  const giftSentEpoch = ref(0)
  const lastGiftSentReceiverUid = ref<number | null>(null)

  const candidates = computed((): readonly GiftCandidate[] => {
    if (target.value?.kind !== 'room-all') return []
    const { candidates } = target.value
    const everybody = typeof candidates === 'function' ? candidates() : candidates
    return everybody.filter(({ uid }) => uid !== user.profile?.uid)
  })
  /** Whoever leaves the room isn't chosen any more. */
  const receiver = computed(() =>
    target.value?.kind === 'user'
      ? target.value
      : candidates.value.find(({ uid }) => uid === selectedTargetUid.value),
  )
  const targetLabel = computed(() => receiver.value?.nickname ?? '')

  const balanceDiamonds = computed(() => user.balance?.zs ?? null)
  const totalDiamonds = computed(() =>
    selectedGift.value ? giftPriceOf(selectedGift.value) * quantity.value : 0,
  )
  const insufficientBalance = computed(
    () => balanceDiamonds.value !== null && balanceDiamonds.value < totalDiamonds.value,
  )
  const canSend = computed(() =>
    Boolean(selectedGift.value && receiver.value && !insufficientBalance.value && !sending.value),
  )
  const sendDisabled = computed(() => !canSend.value)
  watch(
    [selectedGift, quantity, balanceDiamonds, selectedTargetUid, sending],
    () => {
      if (!sendDisabled.value) return
      logger.debug('立即赠送禁用原因', {
        selectedGift: selectedGift.value !== null,
        quantity: quantity.value,
        totalDiamonds: totalDiamonds.value,
        balanceDiamonds: balanceDiamonds.value,
        hasValidTarget: receiver.value !== undefined,
        insufficientBalance: insufficientBalance.value,
        sending: sending.value,
        selectedTargetUid: selectedTargetUid.value,
      })
    },
    { immediate: true },
  )

  function openGiftPanel(next: GiftTarget): void {
    // A copy: the same target opened twice is two openings.
    target.value = { ...next }
    const [only, ...others] = candidates.value
    selectedTargetUid.value = only && !others.length ? only.uid : null
    quantity.value = 1
    sending.value = false
    open.value = true
    loadShelf()
    void user.updateBalance()
  }

  function closeGiftPanel(): void {
    open.value = false
    target.value = null
    sending.value = false
  }

  function selectCategory(id: number): void {
    if (id !== activeCategoryId.value) loadGifts(id)
  }

  const triggerGiftRecharge = () => (recharge ?? closeGiftPanel)()

  async function offerRecharge(): Promise<void> {
    const title = '余额不足，请先充值'
    if (await showAppConfirm({ title, confirmLabel: '去充值' })) triggerGiftRecharge()
  }

  async function confirmAndSend(): Promise<void> {
    const opening = target.value
    const to = receiver.value
    const gift = selectedGift.value
    if (!opening || !to || !gift) return
    if (insufficientBalance.value) return offerRecharge()
    const order = {
      gift_catalog_id: gift.gift_catalog_id,
      quantity: quantity.value,
      pay_type: PayType.DIAMOND,
      receiver_uid: to.uid,
      room_id: readPositiveInteger(opening.roomId),
    }
    const confirmed = await showAppConfirm({
      title: '确认赠送',
      description: [
        { text: '即将向' },
        { text: isolated(to.nickname), bold: true },
        { text: '赠送' },
        { text: gift.name, bold: true },
        { text: 'X' },
        { text: `${order.quantity}`, bold: true },
        { text: '，合计' },
        { text: formatNumber(totalDiamonds.value), bold: true },
        { text: '钻，是否确认赠送？' },
      ],
      confirmLabel: '赠送',
    })
    if (!confirmed) return

    // By the time it has arrived, the panel may be closed, or open for somebody else.
    const isStillOpen = () => target.value === opening
    sending.value = true
    try {
      const send = (idempotency_key: string) =>
        sendGift({ ...order, idempotency_key }, { skipErrorToast: true }).then(() => true)
      await sendKeyed(['gift', order], randomId(), send, isStillOpen)
    } catch (failure) {
      if (isStillOpen()) sending.value = false
      const reason = getRequestErrorMessage(failure)
      if (tooFewDiamonds.test(reason)) return offerRecharge()
      showToast(reason, 'error')
      return
    }
    showToast('赠送成功', 'success')
    lastGiftSentReceiverUid.value = to.uid
    giftSentEpoch.value += 1
    if (isStillOpen()) closeGiftPanel()
    void user.updateBalance()
  }

  return {
    ...shelf,
    open,
    target,
    candidates,
    receiver,
    targetLabel,
    selectedTargetUid,
    quantity,
    sending,
    giftSentEpoch,
    lastGiftSentReceiverUid,
    balanceDiamonds,
    totalDiamonds,
    insufficientBalance,
    canSend,
    sendDisabled,
    openGiftPanel,
    closeGiftPanel,
    triggerGiftRecharge,
    selectCategory,
    confirmAndSend,
  }
})
