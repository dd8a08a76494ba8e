import { Refusal } from '../api/call'
import type { World } from '../world'

export function talentAt({ talents }: World, id: number) {
  const talent = [...talents.values()].find((talent) => talent.id === id)
  if (!talent) throw new Refusal('大神不存在')
  return talent
}
