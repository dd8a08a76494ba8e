/*
 * Turns stored requests into what clients read. requestOf joins a request with its service, its
 * customer and its takers, and takerOf describes one taker with the price that applies to them.
 * Nothing is changed here, so both may be called at any time.
 */
import { briefOf } from '../people/views'
import { companionCountOf, levelWeightOf, serviceOf } from '../services/rules'
import { priceOf } from '../talents/rules'
import type { World } from '../world'
import type { TalentRequest } from './records'

/**
 * The place in the list is the status, so the order has to follow the numbers 0 to 3.
 */
const requestStatusNames = ['待接单', '已选人', '已取消', '已过期']

export const createdRequest = ({ id, expire_at, need_audio, audio_room_id }: TalentRequest) => ({
  request_id: id,
  expire_at,
  need_audio,
  audio_room_id,
})

/** A request as its customer, the talents and customer service see it. */
export function requestOf(world: World, request: TalentRequest) {
  // Takes out the map and the set, which JSON can't carry; the takers come back below as a list,
  // the dismissals stay on the server.
  const { takers, dismissed_by, ...shown } = request
  const { unit_price, add_price, quantity, paid_total_price } = request
  // The service is spread before the request, so the request's id wins over the service's.
  const service = serviceOf(world, request.service_id)
  const { uid, custom_id, nickname, avatar, im_user_id } = briefOf(world, request.uid)
  // Multiplies the total: a unit price of 100 with a raise of 10, for 2 companions and 3 units,
  // makes 660. A transferred order shows what was already paid instead.
  const companion_count = companionCountOf(service, request.companion_type)
  return {
    ...service,
    ...shown,
    request_id: request.id,
    service_name: service.name,
    club_service_id: request.service_id,
    level_weight: levelWeightOf(service),
    companion_count,
    price: unit_price,
    total_price: paid_total_price || (unit_price + add_price) * companion_count * quantity,
    status_name: requestStatusNames[request.status],
    cs_nickname: world.users.get(request.cs_uid)?.nickname ?? '',
    updated_at: request.created_at,
    buyer: { uid, custom_id, nickname, avatar },
    buyer_uid: uid,
    im_user_id,
    nickname,
    avatar,
    talents: [...takers].map(([taker, accept_time]) => ({
      ...takerOf(world, request, taker),
      accept_time,
    })),
  }
}

/** A talent who took a request. */
export function takerOf(
  world: World,
  { service_id, unit_price, cs_uid }: TalentRequest,
  uid: number,
) {
  const talent = world.talents.get(uid)
  return {
    ...briefOf(world, uid),
    talent_uid: uid,
    talent_id: talent?.id,
    order_count: talent?.order_count,
    good_rate: talent?.good_rate,
    // Whoever takes a customer's own request serves at its price.
    price: cs_uid ? priceOf(world, uid, service_id) : unit_price,
    price_type: serviceOf(world, service_id).price_type,
  }
}
