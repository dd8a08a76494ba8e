import { numberOf } from '@/client/core/api/readers'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isServerSignal } from '@/client/im/signals/senderRules'
import type { OrderRecord } from '../../records/schema'
import { isOrderRunning } from '../orderRoles'
import { recordOrderEndConfirmation } from './endConfirmations'
import { orderNoOfEvent, parseOrderEndConfirmation } from './eventRecords'
import { handleOrderRoomEvent } from './roomEvents'
import { useOrderRoomStore } from './store'

const answers = ['negotiation_accept', 'negotiation_reject']

/** Whoever enters the room late still has to answer what was asked before they came. */
export function followEarlierEvents(
  signals: readonly VoiceRoomUpdateSignal[],
  orderNo: string,
  order: OrderRecord | null,
): void {
  if (!isOrderRunning(order)) return
  const store = useOrderRoomStore()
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
  const lastOf = (event: string) => told.findLastIndex((signal) => signal.event === event)
  // It may have been renewed while the history was on its way.
  if (lastOf('end_request') > lastOf('order_renew') && !store.latestOrderRenewal)
    store.isOrderEndTold = true
}

const negotiationIdOf = ({ data }: VoiceRoomUpdateSignal) => numberOf(data.negotiation_id)
