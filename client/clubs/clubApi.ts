import { getClubDetail } from '@/client/core/api/club'
import { toGroupChat } from '@/client/core/api/groupChat'
import { type Paging, rowsIn, toList, toRows } from '@/client/core/api/lists'
import {
  numberOf,
  presentTextsOf,
  type RawRecord,
  rowsOf,
  textsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'
import { isRecord } from '@/shared/utils/isRecord'
import { setFollow } from './shared/setFollow'
import { toTalentReview } from './talents/talentApi'

type ClubPage = { club_id: number } & Paging

export const setClubFollow = (club_id: number, followed: boolean): Promise<void> =>
  setFollow(
    followed,
    async () => {
      const club = await getClubDetail(club_id, { silent: true })
      return club && club.is_follow === 1
    },
    () => request.post('/club/follow', { club_id }, { skipErrorToast: true }),
  )

export const getClubGroupChats = (query: ClubPage, options?: RequestOptions) =>
  request.get('/club/groupChats', { ...options, params: query }).then(toList(toGroupChat))

export const applyToClubGroupChat = (
  body: { group_chat_id: number; apply_msg?: string },
  options?: RequestOptions,
) => request.post('/club/groupChats', body, options)

/** A series of pictures with prices, or a text where there is none. */
export type ClubPriceCategory = ReturnType<typeof toPriceCategory>
const toPriceCategory = (record: RawRecord) => ({
  /** Sent as a number or a text. */
  id: String(record.id ?? ''),
  ...textsOf(record, 'title', 'created_at', 'content'),
  images: rowsOf(rowsIn(record.images), toPricePicture),
})

function toPricePicture(record: RawRecord) {
  const url = trimmedText(record.url)
  if (!url) return
  return { url, thumb: trimmedText(record.thumb) || url, title: trimmedText(record.title) }
}

export const getClubPrices = (club_id: number, options?: RequestOptions) =>
  request.get('/club/prices', { ...options, params: { club_id } }).then(toRows(toPriceCategory))

export type ClubNoticeItem = ReturnType<typeof toNotice>
const toNotice = (record: RawRecord) => ({
  id: numberOf(record.id),
  ...presentTextsOf(record, 'title', 'cover', 'created_at', 'content', 'link'),
})

type NoticeQuery = ClubPage & { keywords?: string }

export const getClubNotices = (query: NoticeQuery, options?: RequestOptions) =>
  request.get('/club/notices', { ...options, params: query }).then(toList(toNotice))

/** With the text, which lists usually leave out. Nothing when the server answers with a list. */
export const getClubNotice = (query: { club_id: number; id: number }, options?: RequestOptions) =>
  request
    .get('/club/notices', { ...options, params: query })
    .then((answer) => (isRecord(answer) && !('list' in answer) ? toNotice(answer) : undefined))

export const getClubReviewList = (query: ClubPage, options?: RequestOptions) =>
  request.get('/club/reviewList', { ...options, params: query }).then(toList(toTalentReview))
