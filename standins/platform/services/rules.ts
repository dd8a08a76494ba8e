import { Refusal } from '../api/call'
import type { World } from '../world'

export function serviceOf({ services }: World, id: number) {
  const service = services.get(id)
  if (!service) throw new Refusal('服务不存在或已下架')
  return service
}
