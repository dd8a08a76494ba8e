import { watch } from 'vue'
import { useUserStore } from '@/client/core/stores/user'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { dropOrderCompletedHandler, setOrderCompletedHandler } from './state/completedOrders'
import { restoreOwnEndConfirmation } from './state/endConfirmations'
import {
  bindOrderRoomImBridge,
  unbindOrderRoomImBridge,
  updateOrderRoomImBridge,
} from './state/imBridge'
import { useOrderRoomStore } from './state/store'
import type { OrderPage } from './useOrderPage'

interface OrderEventsOptions {
  page: OrderPage
  isBuyer: () => boolean
  onMicOrMemberSignal: (signal: VoiceRoomUpdateSignal) => void
  onCompleted: (isCompleted: boolean) => Promise<void>
}

/** Follows what happens to the order while the user is in its room, shown or floated. */
export function useOrderEvents({ page, isBuyer, ...handlers }: OrderEventsOptions) {
  const { heldSession, order, orderNo } = page

  /** Once the room is entered; a room without an order has nothing to follow. */
  function followOrder(): void {
    const { uid, nickname } = useUserStore().profile ?? {}
    const imGroupId = heldSession()?.imGroupId
    if (!orderNo.value || !imGroupId) return
    if (uid) {
      const role = isBuyer() ? 'user' : 'talent'
      restoreOwnEndConfirmation(orderNo.value, { uid, nickname: nickname?.trim() || '我', role })
    }
    const { onMicOrMemberSignal, onCompleted } = handlers
    bindOrderRoomImBridge({
      imGroupId,
      orderNo: orderNo.value,
      getOrderDetail: () => order.value,
      reloadOrder: page.reloadOrder,
      onMicOrMemberSignal,
    })
    setOrderCompletedHandler(onCompleted)
    useOrderRoomStore().snoozedNegotiationId = 0
  }

  function forgetNews(): void {
    useOrderRoomStore().$patch({
      currentOrderNegotiation: null,
      latestOrderRenewal: null,
      orderEndConfirmations: [],
      isOrderEndTold: false,
    })
  }

  function unfollowOrder(): void {
    unbindOrderRoomImBridge()
    dropOrderCompletedHandler()
    forgetNews()
  }

  watch(orderNo, (now, before) => {
    forgetNews()
    if (before) updateOrderRoomImBridge({ orderNo: now })
    // The room was entered without its order.
    else if (page.session.value) followOrder()
    void page.reloadOrder()
  })

  return { followOrder, unfollowOrder }
}
