import type { TalentRequest } from '../requests/records'
import { priceOf } from '../talents/rules'
import type { World } from '../world'

/** The messaging group into which a club's open requests are announced. */
export const hallOf = (club: { id: number }) => `hall-${club.id}`

/** Why a talent can't take a request. */
export function refusalOf(world: World, request: TalentRequest, uid: number) {
  const { club_id, service_id, talent_gender } = request
  if (request.uid === uid) return '不能抢自己发布的需求单'
  if (world.talents.get(uid)?.club_id !== club_id) return '只有本俱乐部的大神可以抢单'
  if (!priceOf(world, uid, service_id)) return '未上架对应服务技能'
  if (talent_gender && world.users.get(uid)?.gender !== talent_gender) return '性别不符合要求'
}
