import { toList } from '@/client/core/api/lists'
import {
  numberOf,
  numbersOf,
  type RawRecord,
  textsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { requestIdOf } from '@/client/core/api/talentRequest'
import { type RequestOptions, request } from '@/client/core/http/request'

export type GrabRequest = NonNullable<ReturnType<typeof toGrabRequest>>
/** A customer's open request, as the talents who may take it see it. */
export function toGrabRequest(record: RawRecord) {
  const request_id = requestIdOf(record)
  if (!request_id) return
  const buyerText = (name: 'nickname' | 'avatar') =>
    trimmedText(record[name]) ||
    trimmedText(record[`user_${name}`]) ||
    trimmedText(record[`buyer_${name}`])
  return {
    request_id,
    nickname: buyerText('nickname'),
    avatar: buyerText('avatar'),
    ...numbersOf(record, 'uid', 'club_id', 'game_id', 'service_id', 'club_service_id'),
    ...numbersOf(record, 'mode_id', 'level_id', 'price', 'talent_gender', 'add_price', 'cs_uid'),
    ...numbersOf(record, 'need_audio', 'audio_room_id'),
    ...textsOf(record, 'im_user_id', 'game_name', 'game_icon', 'service_name', 'mode_name'),
    ...textsOf(record, 'level_name', 'remark', 'expire_at', 'created_at'),
    price_type: numberOf(record.price_type, 1),
    companion_type: numberOf(record.companion_type, 1),
    quantity: numberOf(record.quantity, 1),
    /** 1: the signed-in talent has taken it. */
    grab_status: numberOf(record.grab_status) === 1 ? 1 : 0,
  }
}

/** The open requests that the signed-in talent can take. */
export const getGrabList = (query?: object, options?: RequestOptions) =>
  request.get('/talent/grabList', { ...options, params: query }).then(toList(toGrabRequest, 'kept'))

const requestAction = (path: string) => (request_id: number, options?: RequestOptions) =>
  request.post(path, { request_id }, options)

/** A talent takes an open request and waits to be chosen. */
export const acceptTalentRequest = requestAction('/talent/acceptRequest')
export const cancelRequestAcceptance = requestAction('/talent/cancelAccept')

/** Leaves a request out of the talent's own list from now on. */
export const dismissGrabRequest = requestAction('/talent/dismissGrab')
