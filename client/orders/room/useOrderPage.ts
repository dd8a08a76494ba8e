import { computed, ref, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import { trimmedText } from '@/client/core/api/readers'
import { getOrderDetail, type Order, orderSteps } from '@/client/core/api/talentOrder'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getActiveVoiceSession } from '@/client/voice/session/state'

export type OrderPage = ReturnType<typeof useOrderPage>

/** What the parts of an order room's page know together: the order and its voice room. */
export function useOrderPage(roomId: number) {
  const route = useRoute()
  const targetId = `order-room-${roomId}`

  /** Only this room's: the user may have gone on to another. */
  function heldSession() {
    const session = getActiveVoiceSession()
    return session?.target.id === targetId ? session : null
  }

  const entered = ref(false)
  /** Present from the moment the page has entered the room until it lets go of it. */
  const session = computed(() => (entered.value ? heldSession() : null))

  function orderNoOfRoute(): string {
    const isShown = Number(route.params.orderRoomId) === roomId
    return isShown ? trimmedText(route.query.order_no) || trimmedText(route.query.orderNo) : ''
  }
  /** Not every way to the room names the order again. */
  const orderNo = computed<string>(
    (known) => orderNoOfRoute() || known || heldSession()?.hostContext?.returnTarget?.orderNo || '',
  )

  const order = shallowRef<Order | null>(null)
  const latestOrder = latestOnly()
  async function loadOrder(): Promise<void> {
    if (!orderNo.value) return
    const answer = await latestOrder(readOrder(orderNo.value))
    if (answer) order.value = answer
  }
  /** Never fails: what is known of the order stays. */
  const reloadOrder = () => loadOrder().catch(() => undefined)
  onFailedChange(orderSteps, reloadOrder)

  return {
    roomId,
    targetId,
    heldSession,
    entered,
    session,
    orderNo,
    order,
    loadOrder,
    reloadOrder,
    title: computed(
      () =>
        trimmedText(order.value?.room_name) ||
        trimmedText(session.value?.roomInfo.room_name) ||
        `订单房 ${roomId}`,
    ),
  }
}

/** Without its order the room would take its buyer for a guest. */
function readOrder(orderNo: string): Promise<Order> {
  const read = () => getOrderDetail(orderNo, { silent: true })
  return read().catch(read)
}
