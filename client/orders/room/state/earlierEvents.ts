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
  const told = signals.filter((one) => isServerSignal(one) && orderNoOfEvent(one.data) === orderNo)

  const offerNews = findOfferNews(told)
  if (offerNews) handleOrderRoomEvent(offerNews, orderNo, order)

  const known = store.orderEndConfirmations
  for (const { event, data } of told) {
    const confirmation = event === 'end_request' && parseOrderEndConfirmation(data)
    if (confirmation) recordOrderEndConfirmation(confirmation)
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

/** What the user still has to hear of refunds; an order has one offer at a time. */
function findOfferNews(told: readonly VoiceRoomUpdateSignal[]): VoiceRoomUpdateSignal | undefined {
  const store = useOrderRoomStore()
  const isOffer = ({ event }: VoiceRoomUpdateSignal) => event === 'negotiation_request'
  const words = told.filter(({ event }) => event.startsWith('negotiation_'))
  const openId = store.currentOrderNegotiation?.negotiation_id
  const isAnswered = words.some((word) => !isOffer(word) && offerIdOf(word) === openId)
  if (isAnswered) store.currentOrderNegotiation = null
  const last = words.at(-1)
  const isAwaited = last && [openId, store.ownNegotiationId].includes(offerIdOf(last))
  return last && (isOffer(last) || isAwaited) ? last : undefined
}

const offerIdOf = ({ data }: VoiceRoomUpdateSignal) => numberOf(data.negotiation_id)
const timeOf = (event: { time: string } | null) => parseServerTime(event?.time) ?? 0
