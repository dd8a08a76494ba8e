import { type RawRecord, trimmedText } from '@/client/core/api/readers'
import { type HallRequestPayload, normalizeHallRequest } from '../hall/hallEvents'
import { type GrabRequest, toGrabRequest } from './grabApi'

/**
 * Those that the talent has taken come first, then the newest. In the changes nothing stands for a
 * request that is gone.
 */
export const withChanges = (
  requests: readonly GrabRequest[],
  changes: ReadonlyMap<number, GrabRequest | undefined>,
) =>
  [...new Map([...requests.map((one) => [one.request_id, one] as const), ...changes]).values()]
    .filter((one) => one !== undefined)
    .toSorted(
      (one, other) => other.grab_status - one.grab_status || other.request_id - one.request_id,
    )

/** What the hall tells wins over what was listed. */
export const mergeGrabRequest = (payload: HallRequestPayload, listed?: GrabRequest) =>
  toGrabRequest({ created_at: new Date().toISOString(), ...listed, ...payload })

/** What the hall would tell of a request whose detail was read; a price of 0 is not known. */
export function toDetailPayload(request_id: number, detail: RawRecord, addPrice = 0) {
  const buyerText = (name: string) =>
    trimmedText(detail[`user_${name}`]) || trimmedText(detail[`buyer_${name}`]) || detail[name]
  return normalizeHallRequest({
    ...detail,
    request_id,
    nickname: buyerText('nickname'),
    avatar: buyerText('avatar'),
    add_price: addPrice > 0 ? addPrice : detail.add_price,
  })
}
