import { isSameNumericUid } from '@/client/core/im/ids'
import { storedText } from '@/client/core/storage/storedText'
import { useUserStore } from '@/client/core/stores/user'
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

/** The user has agreed to end the service, on whatever device. */
export function hasConfirmedOrderEnd(orderNo: string): boolean {
  const order = orderNo.trim()
  const ownUid = useUserStore().profile?.uid
  // Comes first, to be read anew with the list: the page's storage tells nobody of its changes.
  const isListed = useOrderRoomStore().orderEndConfirmations.some(
    ({ order_no, uid }) => order_no === order && isSameNumericUid(uid, ownUid),
  )
  return isListed || isOrderEndConfirmed(order)
}

/** A member's newer word takes the place of the older. */
export function recordOrderEndConfirmation(confirmation: OrderEndConfirmation): void {
  const store = useOrderRoomStore()
  const newer = { ...confirmation, time: confirmation.time || new Date().toISOString() }
  const known = store.orderEndConfirmations
  const place = known.findIndex(
    ({ order_no, uid, role }) =>
      order_no === newer.order_no && role === newer.role && isSameNumericUid(uid, newer.uid),
  )
  // The server's own word of it may have come first.
  if (known[place] && !confirmation.time) return
  store.orderEndConfirmations = place < 0 ? [...known, newer] : known.with(place, newer)
}

/** For an order that is over. Until then the user's word counts, also when they leave its room. */
export function clearOrderEndConfirmations(orderNo: string): void {
  useOrderRoomStore().$patch({ orderEndConfirmations: [], isOrderEndTold: false })
  ownConfirmation(orderNo).write(null)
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
