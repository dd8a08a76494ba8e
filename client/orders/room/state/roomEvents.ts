import { DIAMOND } from '@/client/core/api/currency'
import { numberOf, type RawRecord, trimmedText } from '@/client/core/api/readers'
import type { Order } from '@/client/core/api/talentOrder'
import { showToast } from '@/client/core/http/toast'
import { isSameNumericUid } from '@/client/core/im/ids'
import { createLogger } from '@/client/core/log/logger'
import { useUserStore } from '@/client/core/stores/user'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isServerSignal } from '@/client/im/signals/senderRules'
import { hasRoomScreen } from '@/client/voice/handoff/floatAway'
import { notifyIfAway } from '@/client/voice/session/tellWhyLeft'
import type { roomEvents } from '@/client/voice/signals/dispatch'
import { isolated } from '@/shared/utils/isolated'
import { belongsToOrder, orderBuyerUid } from '../orderRoles'
import { followOrderCompletion } from './completedOrders'
import { hasConfirmedOrderEnd, recordOrderEndConfirmation } from './endConfirmations'
import {
  orderNoOfEvent,
  parseOrderEndConfirmation,
  parseOrderNegotiation,
  parseOrderRenewEvent,
  renewalText,
} from './eventRecords'
import { acceptOrderRenewOnce } from './renewals'
import { useOrderRoomStore } from './store'

interface OrderEvent {
  data: RawRecord
  seq: string
  order: Order | null
}

const logger = createLogger('订单语聊完成')

const isSelf = (uid: unknown) => isSameNumericUid(uid, useUserStore().profile?.uid)
const isBuyer = (order: Order | null) => isSelf(orderBuyerUid(order))
const diamonds = (amount: unknown) => `${numberOf(amount)} ${DIAMOND.unit}${DIAMOND.name}`

/** The room's page tells it in its own way, but the user may look at another one, or play. */
function tellElsewhere(title: string, text: string): void {
  if (!hasRoomScreen()) showToast(text, 'info')
  notifyIfAway(title, text)
}

export type OrderRoomEventKind = (typeof roomEvents.onOrderEvent)[number]

const handlers: Record<OrderRoomEventKind, (event: OrderEvent) => void> = {
  end_request({ data, order }) {
    const confirmation = parseOrderEndConfirmation(data)
    if (!confirmation) return
    recordOrderEndConfirmation(confirmation)
    const { order_no, uid, nickname } = confirmation
    if (isSelf(uid)) return
    useOrderRoomStore().isOrderEndTold = true
    const name = isolated(nickname || '对方')
    if (hasConfirmedOrderEnd(order_no)) showToast(`「${name}」已确认结束，等待订单完成`, 'info')
    else if (belongsToOrder(order, useUserStore().profile?.uid))
      tellElsewhere('结束服务确认', `「${name}」请求结束当前订单服务`)
  },

  order_completed: ({ data }) => void followOrderCompletion(orderNoOfEvent(data)),

  negotiation_request({ data, order }) {
    const negotiation = parseOrderNegotiation(data)
    if (!negotiation) return
    const store = useOrderRoomStore()
    if (isSelf(negotiation.uid)) {
      store.ownNegotiationId = negotiation.negotiation_id
      return
    }
    const known = [store.currentOrderNegotiation?.negotiation_id, store.answeredNegotiationId]
    if (known.includes(negotiation.negotiation_id)) return
    store.currentOrderNegotiation = negotiation
    if (!isBuyer(order)) return
    const { nickname, refund_amount } = negotiation
    const asks = `「${isolated(nickname || '陪玩')}」发起协商退款 ${diamonds(refund_amount)}，请尽快处理`
    showToast(asks, 'info')
    notifyIfAway('协商退款', asks)
  },

  negotiation_accept({ data, order }) {
    if (!closeNegotiation(data) || isBuyer(order)) return
    showToast(`用户已同意协商，将退还 ${diamonds(data.refund_amount)}`, 'success')
  },

  negotiation_reject({ data, order }) {
    if (!closeNegotiation(data) || isBuyer(order)) return
    const reply = trimmedText(data.reply)
    showToast(reply ? `用户拒绝协商：${reply}` : '用户已拒绝协商', 'info')
  },

  order_renew({ data, seq }) {
    if (!acceptOrderRenewOnce(orderNoOfEvent(data), seq, data)) return
    const renewal = parseOrderRenewEvent(data, seq)
    if (!renewal) return
    const store = useOrderRoomStore()
    store.latestOrderRenewal = renewal
    if (!isSelf(renewal.operator_uid)) tellElsewhere('订单已续单', renewalText(renewal))
    // Whoever was asked to end the service would now end what has just been paid.
    store.isOrderEndTold = false
  },
}

/** Answers false for an answer that was told before. */
function closeNegotiation({ negotiation_id }: RawRecord): boolean {
  const store = useOrderRoomStore()
  const answered = numberOf(negotiation_id)
  if (answered && answered === store.answeredNegotiationId) return false
  store.answeredNegotiationId = answered
  if (store.currentOrderNegotiation?.negotiation_id === answered) {
    store.currentOrderNegotiation = null
  }
  return true
}

export const isOrderRoomEvent = (event: string): boolean => Object.hasOwn(handlers, event.trim())

/** Answers whether the signal tells of an order at all; it counts only for the room's own. */
export function handleOrderRoomEvent(
  signal: VoiceRoomUpdateSignal,
  orderNo: string,
  order: Order | null,
): boolean {
  if (!isOrderRoomEvent(signal.event)) return false
  if (!isServerSignal(signal)) return true
  const event = signal.event.trim() as OrderRoomEventKind
  const { data, seq = '' } = signal
  const told = orderNoOfEvent(data)
  if (told && told === orderNo.trim()) {
    handlers[event]({ data, seq, order })
  } else {
    logger.warn('订单房 IM 事件 order_no 不匹配，已忽略', {
      event,
      eventOrderNo: told || undefined,
      roomOrderNo: orderNo.trim() || undefined,
    })
  }
  return true
}
