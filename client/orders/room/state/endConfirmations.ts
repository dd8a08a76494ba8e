import { isSameNumericUid } from '@/client/core/im/ids'
import { storedText } from '@/client/core/storage/storedText'
import type { OrderEndConfirmation } from './eventRecords'
import { useOrderRoomStore } from './store'

/** Remembers over a reload of the page that the user has agreed to end an order's service. */
const ownConfirmation = (orderNo: string) =>
  storedText(`lm:orderEndConfirmed:${orderNo.trim()}`, () => sessionStorage)

export function markOrderEndConfirmed(orderNo: string): void {
  if (orderNo.trim()) ownConfirmation(orderNo).write('1')
}

export const isOrderEndConfirmed = (orderNo: string): boolean =>
  orderNo.trim() !== '' && ownConfirmation(orderNo).read() === '1'

/** A member's newer word takes the place of the older. */
export function recordOrderEndConfirmation(confirmation: OrderEndConfirmation): void {
  const store = useOrderRoomStore()
  const newer = { ...confirmation, time: confirmation.time || new Date().toISOString() }
  const known = store.orderEndConfirmations
  const place = known.findIndex(
    ({ order_no, uid, role }) =>
      order_no === newer.order_no && role === newer.role && isSameNumericUid(uid, newer.uid),
  )
  store.orderEndConfirmations = place < 0 ? [...known, newer] : known.with(place, newer)
}

/** One order's, or all. */
export function clearOrderEndConfirmations(orderNo = ''): void {
  const store = useOrderRoomStore()
  const cleared = orderNo.trim()
  store.orderEndConfirmations = cleared
    ? store.orderEndConfirmations.filter(({ order_no }) => order_no !== cleared)
    : []
  if (cleared) ownConfirmation(cleared).write(null)
  else store.orderEndRequestCounter = 0
}

export function restoreOwnEndConfirmation(
  orderNo: string,
  own: Pick<OrderEndConfirmation, 'uid' | 'nickname' | 'role'>,
): void {
  if (!isOrderEndConfirmed(orderNo)) return
  const order_no = orderNo.trim()
  const isListed = useOrderRoomStore().orderEndConfirmations.some(
    (one) => one.order_no === order_no && isSameNumericUid(one.uid, own.uid),
  )
  if (!isListed) recordOrderEndConfirmation({ ...own, order_no, time: '' })
}
