import { readPositiveInteger } from '@/client/core/api/readers'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import { whileOnline } from '@/client/core/http/onceOnline'
import { delay } from '@/shared/utils/delay'

const attempts = 12
const pauseMs = 1500

/** The server makes an order's voice room a little later; 0: it hasn't come. */
export async function waitForOrderRoomId(orderNo: string): Promise<number> {
  if (!orderNo.trim()) return 0
  let roomId = 0
  const look = whileOnline(async () => {
    const order = await getOrderDetail(orderNo, { silent: true })
    roomId = readPositiveInteger(order.room_id) ?? 0
  })
  for (let attempt = 1; ; attempt++) {
    await look()
    if (roomId || attempt === attempts) return roomId
    await delay(pauseMs)
  }
}
