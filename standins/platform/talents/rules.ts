import { Refusal } from '../api/call'
import type { World } from '../world'

export function talentAt({ talents }: World, id: number) {
  const talent = [...talents.values()].find((talent) => talent.id === id)
  if (!talent) throw new Refusal('大神不存在')
  return talent
}

/** What a talent asks for one unit of a club's service; 0 when they don't offer it. */
export const priceOf = ({ talents }: World, uid: number, serviceId: number) =>
  talents.get(uid)?.skills.find(({ service_id }) => service_id === serviceId)?.price ?? 0
