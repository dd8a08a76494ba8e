import { type RequestOptions, request } from '../http/request'
import { type Paging, toList, toRows } from './lists'
import {
  numberOf,
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  readObject,
  readPositiveInteger,
  rowsOf,
  textsOf,
  trimmedText,
} from './readers'

interface TalentGameMode {
  mode_id: number
  level_weight?: number
  club_service_ids?: number[]
}

/** A game that a talent plays, as the server sends it. */
export interface TalentGame {
  game_id: number
  game_name: string
  list: TalentGameMode[]
}

const toGameMode = (record: RawRecord): TalentGameMode => ({
  ...record,
  ...numbersOf(record, 'mode_id'),
  ...presentNumbersOf(record, 'level_weight'),
  club_service_ids: Array.isArray(record.club_service_ids)
    ? record.club_service_ids.map(Number)
    : undefined,
})

function toGame(record: RawRecord): TalentGame | undefined {
  const { game_name } = textsOf(record, 'game_name')
  if (!game_name || !Array.isArray(record.list)) return
  return {
    ...record,
    ...numbersOf(record, 'game_id'),
    game_name,
    list: rowsOf(record.list, toGameMode),
  }
}

/** The games that a talent plays; without an id those of the signed-in talent. */
export const getTalentGames = (query: { talent_id?: number }, options?: RequestOptions) =>
  request.get('/talent/games', { ...options, params: query }).then(toRows(toGame))

/** Talents without a nickname are known by their uid. */
export const talentNickname = (record: RawRecord, uid: number) =>
  trimmedText(record.nickname) || `用户 ${uid}`

export type Teammate = NonNullable<ReturnType<typeof toTeammate>>
export function toTeammate(record: RawRecord) {
  const talent_uid = numberOf(record.talent_uid)
  if (talent_uid <= 0) return
  return {
    talent_uid,
    nickname: talentNickname(record, talent_uid),
    ...numbersOf(record, 'relation_id', 'talent_id', 'gender', 'age', 'online_status'),
    ...textsOf(record, 'custom_id', 'im_user_id', 'avatar', 'signature', 'online_status_name'),
    ...textsOf(record, 'relation_created_at'),
    ...presentNumbersOf(record, 'status', 'club_id', 'order_count', 'good_rate', 'fans_count'),
    ...presentNumbersOf(record, 'price', 'is_follow', 'my_order_count'),
    /** `is_mutual` 1: both sides have asked for it. */
    ...presentNumbersOf(record, 'is_mutual', 'relation_status'),
    ...presentTextsOf(record, 'status_name', 'club_name'),
    /** 1: takes orders together with the user; 2: doesn't. */
    is_cooperate: numberOf(record.is_cooperate) === 1 ? 1 : 2,
  }
}

/** Teammates come in a record; a bare list is no answer. */
export const toTeammates = (answer: unknown) => toList(toTeammate)(readObject(answer))

export const getTalentTeammates = (
  talent_id: number,
  { page, size, serviceId, isCooperate }: Paging & { serviceId?: number; isCooperate?: number },
  options?: RequestOptions,
) => {
  const service_id = readPositiveInteger(serviceId)
  const is_cooperate = readPositiveInteger(isCooperate)
  const params = { talent_id, page, size, service_id, is_cooperate }
  return request.get('/talent/teammates', { ...options, params }).then(toTeammates)
}

/** Asks a talent to become a fixed teammate, or confirms what the talent asked. */
export const addTeammate = (talent_id: number, options?: RequestOptions) =>
  request.post('/talent/teammate', { talent_id }, options)

export const removeTeammate = (talent_id: number, options?: RequestOptions) =>
  request.delete('/talent/teammate', { ...options, data: { talent_id } })
