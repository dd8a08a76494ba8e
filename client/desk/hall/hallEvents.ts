import {
  numberOf,
  numbersOf,
  type RawRecord,
  readObject,
  readPositive,
} from '@/client/core/api/readers'
import type {
  AcceptOrderHallHandlers,
  HallAcceptedTalent,
  TalentOrderSignal,
} from '@/client/core/hall/state'
import { scalarText } from '@/client/core/im/customMessage'

/** Tells every owner of the hall what has happened there, in their order. */
export function dispatchTalentOrderEvent(
  signal: TalentOrderSignal,
  handlerList: readonly AcceptOrderHallHandlers[],
): void {
  // Any member of the group can write an event, so its data may be of any kind.
  const data = readObject(signal.data?.data) ?? {}
  for (const handlers of handlerList) tell(handlers, signal.data?.event, data)
}

function tell(handlers: AcceptOrderHallHandlers, event: unknown, data: RawRecord): void {
  const request_id = readPositive(data.request_id)
  const talent_uid = readPositive(data.talent_uid)
  if (event === 'request') handlers.onRequest?.(data)
  if (event === 'accept') {
    handlers.onAcceptEvent?.(request_id)
    const talent = normalizeAcceptedTalent(data)
    if (talent) handlers.onAccept?.(talent)
  }
  if (!request_id) return
  if (event === 'cancel') handlers.onCancel?.(request_id)
  if (event === 'cancel_accept' && talent_uid) handlers.onCancelAccept?.({ request_id, talent_uid })
  if (event === 'add_price') {
    handlers.onAddPrice?.({ request_id, add_price: Number(data.add_price) })
  }
}

/** A talent who took a request, from the event or from the request's detail. */
export function normalizeAcceptedTalent(data: RawRecord): HallAcceptedTalent | undefined {
  const record = { ...data, ...(readObject(data.talent) ?? readObject(data.user)) }
  const { talent_uid, ...numbers } = presentOf(
    record,
    readPositive,
    ['talent_uid', 'uid'],
    ['request_id'],
    ['talent_id', 'id'],
    ['gender', 'sex', 'user_gender'],
    ['order_count', 'orderCount'],
    ['price'],
    ['price_type'],
  )
  if (!talent_uid) return
  const texts = presentOf(
    record,
    readScalar,
    ['custom_id', 'customId'],
    ['im_user_id', 'im_uid'],
    ['nickname', 'name'],
    ['avatar'],
    ['good_rate', 'goodRate'],
  )
  const unknown = { avatar: '', gender: 0, order_count: 0, good_rate: '0' }
  return { talent_uid, nickname: `达人 ${talent_uid}`, ...unknown, ...numbers, ...texts }
}

export type HallRequestPayload = NonNullable<ReturnType<typeof normalizeHallRequest>>
/** A request from its event or its detail; what the server didn't send is left out. */
export function normalizeHallRequest(data: RawRecord) {
  const record = { ...data, ...(readObject(data.request) ?? readObject(data.order)) }
  const { request_id, ...numbers } = presentOf(
    record,
    readPositive,
    ['request_id', 'id'],
    ['uid', 'user_id', 'buyer_uid'],
    ['game_id'],
    ['club_service_id', 'service_id'],
    ['mode_id'],
    ['level_id'],
    ['price_type'],
    ['price'],
    ['companion_type'],
    ['quantity'],
    ['audio_room_id'],
  )
  if (!request_id) return
  const texts = presentOf(
    record,
    readScalar,
    ['im_user_id', 'im_uid', 'user_im_user_id', 'user_im_uid', 'buyer_im_user_id', 'buyer_im_uid'],
    ['nickname', 'user_nickname', 'buyer_nickname'],
    ['avatar', 'user_avatar', 'buyer_avatar'],
    ['game_name'],
    ['game_icon'],
    ['mode_name'],
    ['level_name'],
    ['service_name'],
    ['remark'],
    ['expire_at'],
  )
  const { need_audio } = record
  return {
    request_id,
    ...numbers,
    ...texts,
    ...numbersOf(record, 'level_weight', 'talent_gender', 'add_price'),
    ...(need_audio != null && { need_audio: numberOf(need_audio) === 1 ? 1 : 0 }),
  }
}

const readScalar = (value: unknown) => scalarText(value).trim() || undefined

/** Fields that come under several names: the first readable one counts, and its own name stays. */
function presentOf<Value, const Fields extends [string, ...string[]][]>(
  record: RawRecord,
  read: (value: unknown) => Value | undefined,
  ...fields: Fields
) {
  const found = fields.map((names) => {
    const values = names.map((name) => read(record[name]))
    return [names[0], values.find((value) => value !== undefined)]
  })
  return Object.fromEntries(found.filter(([, value]) => value !== undefined)) as {
    [Name in Fields[number][0]]?: Value
  }
}
