import { onImMessagesReceived } from '@/client/core/im/events'
import { isMessageInGroup } from '@/client/core/im/messages'
import { parseVoiceRoomUpdate, type VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import type { OrderRecord } from '../../records/schema'
import { handleOrderRoomEvent } from './roomEvents'

type SignalHandler = (signal: VoiceRoomUpdateSignal) => void

interface OrderRoomBridge {
  imGroupId: string
  orderNo: string
  getOrderDetail: () => OrderRecord | null
  /** The room's page; while the room floats, its keeper is told instead. */
  onMicOrMemberSignal: SignalHandler
}

const roomEvents = [
  ...['mic_update', 'mic_mode_change'],
  ...['member_join', 'member_leave', 'member_update'],
]

let bound: (OrderRoomBridge & { end: () => void }) | undefined
let keeperHandler: SignalHandler | undefined

/** Follows the signals of one order's room, also once its page has gone. */
export function bindOrderRoomImBridge(bridge: OrderRoomBridge): void {
  unbindOrderRoomImBridge()
  const end = onImMessagesReceived((messages) => {
    for (const message of messages) {
      if (!bound || !isMessageInGroup(message, bound.imGroupId)) continue
      const signal = parseVoiceRoomUpdate(message)
      if (signal) follow(signal, bound)
    }
  })
  bound = { ...bridge, end }
}

function follow(signal: VoiceRoomUpdateSignal, bridge: OrderRoomBridge): void {
  if (roomEvents.includes(signal.event)) (keeperHandler ?? bridge.onMicOrMemberSignal)(signal)
  handleOrderRoomEvent(signal, bridge.orderNo, bridge.getOrderDetail())
}

export function updateOrderRoomImBridge(changes: Partial<OrderRoomBridge>): void {
  if (bound) bound = { ...bound, ...changes }
}

export function unbindOrderRoomImBridge(): void {
  bound?.end()
  bound = undefined
}

/** Without a handler the page is told again. */
export function setKeeperSignalHandler(handler?: SignalHandler): void {
  keeperHandler = handler
}
