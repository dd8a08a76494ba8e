import { whenever } from '@vueuse/core'
import { getOrderDetail, type Order } from '@/client/core/api/talentOrder'
import { onImMessagesReceived } from '@/client/core/im/events'
import { isMessageInGroup } from '@/client/core/im/messages'
import { useImStore } from '@/client/core/im/store'
import { parseVoiceRoomUpdate, type VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { dispatchVoiceRoomSignal } from '@/client/voice/signals/dispatch'
import { isOrderCompleted, isOrderOver, isOrderRunning } from '../orderRoles'
import { followOrderCompletion } from './completedOrders'
import { handleOrderRoomEvent } from './roomEvents'

type SignalHandler = (signal: VoiceRoomUpdateSignal) => void

interface OrderRoomBridge {
  imGroupId: string
  orderNo: string
  getOrderDetail: () => Order | null
  /** For what has been paid by now. */
  reloadOrder: () => Promise<void>
  /** The room's page; while the room floats, its keeper is told instead. */
  onMicOrMemberSignal: SignalHandler
}

const paymentEvents = ['order_renew', 'negotiation_accept']

let bound: (OrderRoomBridge & { ends: (() => void)[] }) | undefined
let keeperHandler: SignalHandler | undefined

/** Follows the signals of one order's room, also once its page has gone. */
export function bindOrderRoomImBridge(bridge: OrderRoomBridge): void {
  unbindOrderRoomImBridge()
  const ends = [
    onImMessagesReceived((messages) => {
      for (const message of messages) {
        if (!bound || !isMessageInGroup(message, bound.imGroupId)) continue
        const signal = parseVoiceRoomUpdate(message)
        if (signal) follow({ ...signal, event: signal.event.trim() }, bound)
      }
    }),
    whenever(
      () => useImStore().isOnline,
      () => {
        void bridge.reloadOrder()
        void followMissedCompletion()
      },
    ),
  ]
  bound = { ...bridge, ends }
}

function follow(signal: VoiceRoomUpdateSignal, bridge: OrderRoomBridge): void {
  const onMicOrMember = keeperHandler ?? bridge.onMicOrMemberSignal
  void dispatchVoiceRoomSignal(signal, {
    onMicUpdate: onMicOrMember,
    onMemberChange: onMicOrMember,
    onAdminChange: null,
    onRoomDestroy: null,
    onScreenShare: null,
    onOrderEvent() {
      if (paymentEvents.includes(signal.event)) void bridge.reloadOrder()
      handleOrderRoomEvent(signal, bridge.orderNo, bridge.getOrderDetail())
    },
  })
}

/** Nobody is told again what came before they were in the group, or while messaging was away. */
export async function followMissedCompletion(): Promise<void> {
  const { orderNo = '', getOrderDetail: getKnown } = bound ?? {}
  if (!getKnown || !isOrderRunning(getKnown())) return
  const order = await getOrderDetail(orderNo, { silent: true }).catch(() => null)
  if (!isOrderOver(order) || bound?.orderNo !== orderNo) return
  await followOrderCompletion(orderNo, isOrderCompleted(order))
}

export function updateOrderRoomImBridge(changes: Partial<OrderRoomBridge>): void {
  if (bound) bound = { ...bound, ...changes }
}

export function unbindOrderRoomImBridge(): void {
  for (const end of bound?.ends ?? []) end()
  bound = undefined
}

/** Without a handler the page is told again. */
export function setKeeperSignalHandler(handler?: SignalHandler): void {
  keeperHandler = handler
}
