import { type Input, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { addRoom } from '../rooms/rules'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import type { TalentRequest } from './records'

type NewRequest = Pick<TalentRequest, 'uid' | 'service_id'> & Partial<TalentRequest>

export function addRequest(world: World, details: NewRequest): TalentRequest {
  const { club_id, price } = serviceOf(world, details.service_id)
  const request: TalentRequest = {
    id: ++world.lastId,
    club_id,
    companion_type: 1,
    talent_gender: 0,
    quantity: 1,
    add_price: 0,
    remark: '',
    status: 0,
    created_at: beijingTime(),
    expire_at: beijingTime(30),
    cs_uid: 0,
    coupon_id: 0,
    transfer_from_order_no: '',
    need_audio: 0,
    audio_room_id: 0,
    takers: new Map(),
    dismissed_by: new Set(),
    ...details,
    unit_price: details.unit_price || price,
  }
  if (request.need_audio) {
    request.audio_room_id = ++world.lastId
    addRoom(world, { room_id: request.audio_room_id, room_name: '试音房', club_id })
  }
  world.requests.set(request.id, request)
  return request
}

/** What the publisher of a request asks for. */
export const wishesIn = (input: Input) => ({
  service_id: input.number('service_id'),
  companion_type: input.number('companion_type') || 1,
  talent_gender: input.number('talent_gender'),
  quantity: input.number('quantity') || 1,
  unit_price: input.number('unit_price'),
  remark: input.text('remark'),
  coupon_id: input.number('coupon_id'),
  need_audio: input.number('need_audio'),
})

/** The order that a request becomes with the chosen talents. */
export function orderFrom(request: TalentRequest, talent_uids: number[]) {
  const { uid, service_id, quantity, companion_type, remark, unit_price, add_price } = request
  const price = unit_price + add_price
  return { uid, service_id, quantity, companion_type, remark, price, talent_uids }
}

export function openRequests({ requests }: World) {
  const now = beijingTime()
  for (const request of requests.values()) {
    if (request.status === 0 && request.expire_at < now) request.status = 3
  }
  return [...requests.values()].filter(({ status }) => status === 0)
}

export function openRequest(world: World, id: number) {
  const request = openRequests(world).find((request) => request.id === id)
  if (!request) throw new Refusal('需求单已结束')
  return request
}
