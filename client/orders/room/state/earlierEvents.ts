import { numberOf } from '@/client/core/api/readers'
import type { Order } from '@/client/core/api/talentOrder'
import { parseServerTime } from '@/client/core/time/serverTime'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isServerSignal } from '@/client/im/signals/senderRules'
import { isOrderRunning } from '../orderRoles'
import { recordOrderEndConfirmation } from './endConfirmations'
import { orderNoOfEvent, parseOrderEndConfirmation } from './eventRecords'
import { handleOrderRoomEvent } from './roomEvents'
import { useOrderRoomStore } from './store'

const answers = ['negotiation_accept', 'negotiation_reject']

/**
 * Whoever enters the room late, or was away for a moment, still has to answer what was asked before.
 * The same may be told again and again.
 */
export function followEarlierEvents(
  signals: readonly VoiceRoomUpdateSignal[],
  orderNo: string,
  order: Order | null,
): void {
  if (!isOrderRunning(order)) return
  const store = useOrderRoomStore()
  const known = store.orderEndConfirmations
  const told = signals.filter((one) => isServerSignal(one) && orderNoOfEvent(one.data) === orderNo)
  const answered = told.filter(({ event }) => answers.includes(event)).map(negotiationIdOf)
  answered.push(store.answeredNegotiationId)
  for (const signal of told) {
    const confirmation = signal.event === 'end_request' && parseOrderEndConfirmation(signal.data)
    if (confirmation) recordOrderEndConfirmation(confirmation)
    const isOffer = signal.event === 'negotiation_request'
    if (isOffer && !answered.includes(negotiationIdOf(signal))) {
      handleOrderRoomEvent(signal, orderNo, order)
    }
  }
  const last = told.findLast(({ event }) => event === 'end_request' || event === 'order_renew')
  if (last?.event === 'order_renew') handleOrderRoomEvent(last, orderNo, order)
  const asked = last?.event === 'end_request' && parseOrderEndConfirmation(last.data)
  if (!asked) return
  const isKnown = known.some(
    ({ uid, time }) => uid === asked.uid && [time, ''].includes(asked.time),
  )
  // It may have been renewed while the history was on its way.
  const isRenewed = timeOf(store.latestOrderRenewal) > timeOf(asked)
  if (!isKnown && !isRenewed) store.isOrderEndTold = true
}

const timeOf = (event: { time: string } | null) => parseServerTime(event?.time) ?? 0
const negotiationIdOf = ({ data }: VoiceRoomUpdateSignal) => numberOf(data.negotiation_id)
