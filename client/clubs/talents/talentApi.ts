import type { PayParams } from '@/client/core/api/currency'
import { type Paging, plainTextsIn, toList, toRows } from '@/client/core/api/lists'
import {
  numberOf,
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  readNumber,
  readObject,
  readText,
  textsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { talentNickname } from '@/client/core/api/talent'
import { getUserInfoById } from '@/client/core/api/user'
import { type RequestOptions, request } from '@/client/core/http/request'
import { setFollow } from '../shared/setFollow'

export interface TalentQuery extends Paging {
  club_id?: number
  category_id?: number
  gender?: number
  status?: number
  price_sort?: string
  good_rate_sort?: string
  keywords?: string
  /** Ids joined by ",". */
  game_category_ids?: string
}

interface PlaceOrderBody extends PayParams {
  service_id: number
  quantity: number
  add_price: number
  companion_type: number
  remark?: string
  /** Uids joined by ",". */
  teammate_uids?: string
  coupon_id?: number
}

export type TalentListItem = NonNullable<ReturnType<typeof toTalentListItem>>
export function toTalentListItem(record: RawRecord) {
  const uid = numberOf(record.uid)
  if (uid <= 0) return
  return {
    uid,
    nickname: talentNickname(record, uid),
    gender: readNumber(record.gender) ?? null,
    ...numbersOf(record, 'id'),
    ...textsOf(record, 'avatar', 'signature', 'club_name', 'status_name', 'game_categories'),
    ...presentNumbersOf(record, 'club_id', 'fans_count', 'order_count', 'good_rate'),
    ...presentNumbersOf(record, 'is_follow', 'price', 'status', 'my_order_count'),
  }
}

export type TalentCategory = NonNullable<ReturnType<typeof toTalentCategory>>
function toTalentCategory(record: RawRecord) {
  const id = numberOf(record.id)
  const name = readText(record.name)
  return id > 0 && name ? { id, name, ...presentTextsOf(record, 'icon') } : undefined
}

export type TalentReview = NonNullable<ReturnType<typeof toTalentReview>>
export function toTalentReview(record: RawRecord) {
  const id = numberOf(record.id)
  if (id <= 0) return
  return {
    id,
    nickname: trimmedText(record.nickname) || '用户',
    ...numbersOf(record, 'order_type', 'uid', 'target_id', 'service_id', 'star', 'club_id'),
    ...textsOf(record, 'order_no', 'content', 'created_at', 'updated_at', 'avatar'),
    photos: plainTextsIn(record.photos),
    avatar_frame_static: readText(record.avatar_frame_static) ?? null,
    avatar_frame_animated: readText(record.avatar_frame_animated) ?? null,
  }
}

export const getTalentList = (query: TalentQuery, options?: RequestOptions) =>
  request.get('/talent/index', { ...options, params: query }).then(toList(toTalentListItem))

export const getTalentCategories = ({ club_id }: { club_id: number }, options?: RequestOptions) =>
  request
    .get('/talent/categories', { ...options, params: { club_id } })
    .then(toRows(toTalentCategory))

export const setTalentFollow = (uid: number, followed: boolean): Promise<void> =>
  setFollow(
    followed,
    async () => {
      const user = await getUserInfoById({ id: uid }, { silent: true })
      const talent = readObject(user?.talent)
      return talent && readNumber(talent.is_follow) === 1
    },
    // The server takes the talent's uid here.
    () => request.post('/talent/follow', { talent_id: uid }, { skipErrorToast: true }),
  )

/** Orders a talent directly, without a request. */
export const placeTalentOrder = (body: PlaceOrderBody, options?: RequestOptions) =>
  request
    .post('/talent/placeOrder', body, options)
    .then((answer) => textsOf(readObject(answer) ?? {}, 'order_no'))

/** Reviews come in a record; a bare list is no answer. */
export const getTalentReviews = (query: { talent_id: number } & Paging, options?: RequestOptions) =>
  request
    .get('/talent/reviewList', { ...options, params: query })
    .then((answer) => toList(toTalentReview)(readObject(answer)))
