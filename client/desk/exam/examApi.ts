import { toList } from '@/client/core/api/lists'
import {
  numbersOf,
  presentTextsOf,
  type RawRecord,
  rowsOf,
  textsOf,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'
import type { ExamResult } from '@/client/ordering/domain/orderStatus'
import { idText } from '@/shared/utils/imUserId'

/** A club that examines new companions, with the games it looks for them in. */
export type ExamClub = ReturnType<typeof toExamClub>
const toExamClub = (record: RawRecord) => ({
  ...numbersOf(record, 'id', 'talent_count'),
  ...textsOf(record, 'name', 'logo'),
  games: rowsOf(record.games, (game) => ({
    ...numbersOf(game, 'id', 'talent_count'),
    ...textsOf(game, 'name', 'icon'),
  })),
})

/** Somebody before whom talents take a companion exam. */
export type Examiner = ReturnType<typeof toExaminer>
const toExaminer = (record: RawRecord) => ({
  ...numbersOf(record, 'id', 'uid', 'online_status'),
  ...textsOf(record, 'nickname', 'avatar'),
  /** Empty for those whom nobody can write to. */
  im_user_id: idText(record.im_user_id) || idText(record.im_uid),
})

/** What can be chosen for an exam in one game. */
export type ExamGame = ReturnType<typeof toExamGame>
const toExamGame = (record: RawRecord) => ({
  ...numbersOf(record, 'id'),
  ...textsOf(record, 'name', 'icon', 'logo'),
  maps: rowsOf(record.maps, (map) => ({
    ...numbersOf(map, 'id'),
    ...textsOf(map, 'name'),
    levels: rowsOf(map.levels, (level) => ({
      /** The price is in diamonds. */
      ...numbersOf(level, 'id', 'exam_price'),
      ...textsOf(level, 'name'),
    })),
  })),
  examiners: rowsOf(record.examiners, toExaminer),
})

interface PlaceExamOrderBody {
  club_id: number
  map_id: number
  level_id: number
  examiner_id: number
}

interface OrderNo {
  order_no: string
}

export const getExamClubs = (options?: RequestOptions) =>
  request.get('/exam/examClubs', options).then(toList(toExamClub))

export const getExamOrderFilters = (club_id: number, options?: RequestOptions) =>
  request.get('/exam/orderFilters', { ...options, params: { club_id } }).then(toList(toExamGame))

export const placeExamOrder = (body: PlaceExamOrderBody, options?: RequestOptions) =>
  request
    .post('/exam/placeOrder', body, options)
    .then((answer) => presentTextsOf(answer, 'order_no'))

/** The examiner's answers to an order. */
export const acceptExamOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/exam/acceptOrder', body, options)
export const refuseExamOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/exam/refuseOrder', body, options)
export const reviewExamOrder = (body: OrderNo & { pass: ExamResult }, options?: RequestOptions) =>
  request.post('/exam/examinerReview', body, options)

/** The candidate's, while no examiner has accepted the order. */
export const cancelExamOrder = (body: OrderNo, options?: RequestOptions) =>
  request.post('/exam/cancelOrder', body, options)
