import { ref } from 'vue'
import { showToast } from '../http/toast'
import { appRouter } from '../router/appRouter'

export interface OrderRoomRequest {
  roomId: number | undefined
  orderNo: string
}

export function useEnterOrderRoom() {
  const entering = ref(false)

  /** True once the room's page was asked for; the voice room may still hold the user back. */
  async function enterRoom({ roomId, orderNo }: OrderRoomRequest): Promise<boolean> {
    const order_no = orderNo.trim()
    if (!order_no) return refuse('缺少订单号')
    if (!Number.isFinite(roomId) || Number(roomId) <= 0) {
      return refuse('房间尚未创建，请稍后重试')
    }
    if (entering.value) return false
    entering.value = true
    try {
      const params = { orderRoomId: String(roomId) }
      await appRouter.push({ name: 'order-room-home', params, query: { order_no } })
      return true
    } finally {
      entering.value = false
    }
  }

  return { enterRoom, entering }
}

function refuse(text: string): false {
  showToast(text, 'error')
  return false
}
