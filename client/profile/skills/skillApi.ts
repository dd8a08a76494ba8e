import { toRows } from '@/client/core/api/lists'
import {
  numberOf,
  numbersOf,
  type RawRecord,
  readFlag,
  readText,
  rowsOf,
  textsOf,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export type TalentService = NonNullable<ReturnType<typeof toTalentService>>
function toTalentService(record: RawRecord) {
  const id = numberOf(record.id)
  if (id <= 0) return
  return {
    id,
    ...textsOf(record, 'name'),
    ...numbersOf(record, 'club_service_id', 'price', 'sort', 'order_count', 'good_rate'),
    ...numbersOf(record, 'base_price', 'float_up_percent', 'float_down_percent'),
    ...numbersOf(record, 'min_price', 'max_price'),
    price_type: numberOf(record.price_type, 1),
    /** 1 shown, 2 hidden. */
    is_show: numberOf(record.is_show, 1),
    /** 1 accepting orders, 2 not. */
    is_accept: numberOf(record.is_accept, 1),
    price_editable: readFlag(record.price_editable) ?? false,
  }
}

export type TalentSkillLevel = ReturnType<typeof toSkillLevel>
const toSkillLevel = (record: RawRecord) => ({
  ...numbersOf(record, 'level_id'),
  ...textsOf(record, 'skill_level'),
  services: rowsOf(record.services, toTalentService),
})

export type TalentSkillMode = ReturnType<typeof toSkillMode>
const toSkillMode = (record: RawRecord) => ({
  ...numbersOf(record, 'mode_id'),
  ...textsOf(record, 'name'),
  list: rowsOf(record.list, toSkillLevel),
})

export type TalentSkillGame = NonNullable<ReturnType<typeof toTalentSkillGame>>
export function toTalentSkillGame(record: RawRecord) {
  if (!readText(record.game_name)) return
  return {
    ...numbersOf(record, 'game_id'),
    ...textsOf(record, 'game_name', 'game_icon'),
    list: rowsOf(record.list, toSkillMode),
  }
}

/** The `id` is the service's. */
type SkillChanges = Pick<TalentService, 'id' | 'price' | 'is_show' | 'is_accept' | 'sort'>

export const getTalentSkills = (options?: RequestOptions) =>
  request.get('/talent/skills/list', options).then(toRows(toTalentSkillGame))

export const updateTalentSkills = (body: SkillChanges, options?: RequestOptions) =>
  request.post('/talent/skills/update', body, options)
