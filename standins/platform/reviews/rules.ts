/*
 * Stores a review at the front of the list. It is about the first talent of the order, by record
 * number and not uid. The details come last, so the seed can set an audit status and time.
 */
import { beijingTime } from '../clock'
import type { Order } from '../orders/records'
import type { World } from '../world'
import type { Review } from './records'

/** What the customer wrote about an order; it waits for its audit. */
export function addReview(
  world: World,
  { order_no, uid, talent_uids, club_id, service_id }: Order,
  details: Pick<Review, 'star' | 'content' | 'photos'> & Partial<Review>,
) {
  const [talent = 0] = talent_uids
  world.reviews.unshift({
    id: ++world.lastId,
    order_no,
    uid,
    target_id: world.talents.get(talent)?.id ?? 0,
    club_id,
    service_id,
    audit_status: 0,
    audit_error: '',
    created_at: beijingTime(),
    ...details,
  })
}
