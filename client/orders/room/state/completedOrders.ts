import { createLogger } from '@/client/core/log/logger'
import { useOrderRoomStore } from './store'

const logger = createLogger('订单语聊完成')

type LeaveRoom = (isCompleted: boolean) => Promise<void>
let handler: { run: LeaveRoom; isRunning: boolean } | undefined
/** Since the client started; an order is completed once. */
const completedOrders = new Set<string>()

/** The room's page says how the room is left when its order is over; one page at a time. */
export function setOrderCompletedHandler(run: LeaveRoom): void {
  handler = { run, isRunning: false }
}

export function dropOrderCompletedHandler(): void {
  handler = undefined
}

export const isOrderCompleted = (orderNo: string): boolean => completedOrders.has(orderNo.trim())

/** The server tells it more than once at times. Not completed: the order has ended otherwise. */
export async function followOrderCompletion(orderNo: string, isCompleted = true): Promise<void> {
  completedOrders.add(orderNo)
  const store = useOrderRoomStore()
  store.currentOrderNegotiation = null
  store.latestOrderRenewal = null
  const running = handler
  if (!running) logger.warn('收到 order_completed 但未绑定退房处理器', { orderNo })
  if (!running || running.isRunning) return
  running.isRunning = true
  await running.run(isCompleted).finally(() => {
    running.isRunning = false
  })
}
