import { Refusal } from '../api/call'
import type { World } from '../world'
import type { Service } from './records'

export function serviceOf({ services }: World, id: number) {
  const service = services.get(id)
  if (!service) throw new Refusal('服务不存在或已下架')
  return service
}

export const unitOf = ({ price_type }: Service) => (price_type === 2 ? '小时' : '局')

const companionOf = (name: string, count: number) => ({ id: count, name, count })
const anyCompany = ['单陪', '双陪', '三陪'].map((name, place) => companionOf(name, place + 1))

/** What a talent must have reached in a mode to take requests for a service; 0 for nothing. */
export const levelWeightOf = ({ level_id }: Service) => level_id % 10

/** With how many talents a service can be ordered. One game asks for more than clients know. */
export const companionsOf = ({ game_name, name }: Service) =>
  game_name === '深海列车' && name === '娱乐陪玩'
    ? [companionOf('三陪', 3), companionOf('十二陪', 12)]
    : anyCompany

export const companionCountOf = (service: Service, companionType: number) =>
  companionsOf(service).find(({ id }) => id === companionType)?.count ?? companionType
