import { computed, ref, watch } from 'vue'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { keepTrying } from '@/client/core/http/keepTrying'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { checkOrderBuyer } from './buyerCheck'
import { acceptRefundNegotiation, rejectRefundNegotiation } from './orderRoomApi'
import { useOrderRoomStore } from './state/store'

const quiet = { skipErrorToast: true }

/** The buyer's side of a refund that a talent has offered. */
export function useNegotiationPrompt() {
  const store = useOrderRoomStore()
  const negotiation = computed(() => store.currentOrderNegotiation)
  const currentId = computed(() => negotiation.value?.negotiation_id ?? 0)
  const isBuyer = ref(false)
  const busy = ref(false)
  const rejecting = ref(false)
  const reply = ref('')
  const latest = latestOnly()

  const isAsked = computed(
    () => isBuyer.value && currentId.value > 0 && currentId.value !== store.snoozedNegotiationId,
  )

  watch(
    currentId,
    (id) => {
      isBuyer.value = false
      rejecting.value = false
      if (!negotiation.value) return
      const { order_no } = negotiation.value
      const findBuyer = async () => {
        const check = await latest(checkOrderBuyer(order_no))
        if (check === 'unavailable') throw new Error(check)
        if (currentId.value === id && check === 'verified') isBuyer.value = true
      }
      // An order that can't be read now is read later: nothing else would ever ask the buyer.
      findBuyer().catch(() => keepTrying(findBuyer, () => currentId.value === id))
    },
    { immediate: true },
  )

  function snooze(): void {
    if (!busy.value) store.snoozedNegotiationId = currentId.value
  }

  function startRejecting(): void {
    reply.value = ''
    rejecting.value = true
  }

  async function answer(
    send: (negotiation_id: number) => Promise<unknown>,
    texts: { done: string; kind: 'success' | 'info'; failed: string },
  ): Promise<void> {
    const asked = negotiation.value
    if (!asked || busy.value) return
    busy.value = true
    try {
      const check = await checkOrderBuyer(asked.order_no)
      if (check === 'unavailable') return showToast('订单信息校验失败，请稍后重试', 'error')
      if (check === 'forbidden') {
        isBuyer.value = false
        rejecting.value = false
        return showToast('仅下单用户可处理协商', 'error')
      }
      await send(asked.negotiation_id).catch(
        // The order's room is told, perhaps a moment later.
        afterLostAnswer(
          async () => store.answeredNegotiationId === asked.negotiation_id || undefined,
        ),
      )
      // The room may be told later, and of the offer once more before.
      store.answeredNegotiationId = asked.negotiation_id
      showToast(texts.done, texts.kind)
      void useUserStore().updateBalance()
      // The room's own event may have come first, and another offer after it.
      if (currentId.value === asked.negotiation_id) store.currentOrderNegotiation = null
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, texts.failed), 'error')
    } finally {
      busy.value = false
    }
  }

  const accept = () =>
    answer((negotiation_id) => acceptRefundNegotiation({ negotiation_id }, quiet), {
      done: '已同意协商退款',
      kind: 'success',
      failed: '同意协商失败',
    })

  const reject = () => {
    const given = reply.value.trim() || undefined
    return answer(
      (negotiation_id) => rejectRefundNegotiation({ negotiation_id, reply: given }, quiet),
      { done: '已拒绝协商退款', kind: 'info', failed: '拒绝协商失败' },
    )
  }

  return { negotiation, isAsked, busy, rejecting, reply, snooze, startRejecting, accept, reject }
}
