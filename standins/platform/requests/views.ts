import { briefOf } from '../people/views'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import type { TalentRequest } from './records'

const requestStatusNames = ['待接单', '已选人', '已取消', '已过期']

export const createdRequest = ({ id, expire_at, need_audio, audio_room_id }: TalentRequest) => ({
  request_id: id,
  expire_at,
  need_audio,
  audio_room_id,
})

/** A request as its customer, the talents and customer service see it. */
export function requestOf(world: World, request: TalentRequest) {
  const { takers, dismissed_by, ...shown } = request
  const { id: _, price, ...service } = serviceOf(world, request.service_id)
  const { uid, custom_id, nickname, avatar, im_user_id } = briefOf(world, request.uid)
  return {
    ...service,
    ...shown,
    request_id: request.id,
    service_name: service.name,
    club_service_id: request.service_id,
    companion_count: request.companion_type,
    price: request.unit_price || price,
    total_price: (request.unit_price + request.add_price) * request.quantity,
    status_name: requestStatusNames[request.status],
    cs_nickname: world.users.get(request.cs_uid)?.nickname ?? '',
    updated_at: request.created_at,
    buyer: { uid, custom_id, nickname, avatar },
    im_user_id,
    nickname,
    avatar,
    talents: [...takers].map(([talent_uid, accept_time]) => {
      const talent = world.talents.get(talent_uid)
      const skill = talent?.skills.find(({ service_id }) => service_id === request.service_id)
      return {
        ...briefOf(world, talent_uid),
        talent_uid,
        talent_id: talent?.id,
        order_count: talent?.order_count,
        good_rate: talent?.good_rate,
        price: skill?.price ?? request.unit_price,
        price_type: service.price_type,
        accept_time,
      }
    }),
  }
}
