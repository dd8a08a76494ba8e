import { formatNumber } from '@/client/core/api/currency'
import { rowsIn } from '@/client/core/api/lists'
import {
  numberOf,
  presentNumbersOf,
  type RawRecord,
  readObject,
  rowsOf,
  textsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { idText } from '@/shared/utils/imUserId'
import {
  type CompanionOption,
  companionOption,
  companionTypeIds,
  normalizeCompanionType,
  toCompanionOptions,
} from './companionTypes'
import { genderLabel, priceUnitLabel } from './labels'

interface GenderOption {
  id: number
  name: string
}

/** What a club sells, as a tree: games, their modes, the levels of a mode, their services. */
export interface OrderFilterNode {
  id: string
  name: string
  /** Games have one. */
  icon: string
  child: OrderFilterNode[]
  /** Of services only, like everything below. */
  price?: number
  price_type?: number
  /** What a request is published with. */
  service_id: number
  companion: CompanionOption[]
  companion_type?: number
  gender: GenderOption[]
}

/** The games of the answer of `getClubOrderFilters`; talents in the tree are left out. */
export function toOrderFilterGames(answer: unknown): OrderFilterNode[] {
  const tree = readObject(answer)?.data ?? answer
  return rowsOf(readObject(tree)?.games ?? rowsIn(tree), toNode)
}

const toNode = (record: RawRecord): OrderFilterNode | undefined =>
  'talent_id' in record
    ? undefined
    : {
        id: idText(record.id),
        ...textsOf(record, 'name', 'icon'),
        child: rowsOf(record.child, toNode),
        ...presentNumbersOf(record, 'price', 'price_type', 'companion_type'),
        service_id: numberOf(record.service_id ?? record.id),
        companion: toCompanionOptions(record.companion),
        gender: rowsOf(record.gender, toGenderOption),
      }

const toGenderOption = (record: RawRecord): GenderOption => {
  const id = numberOf(record.id)
  return { id, name: trimmedText(record.name) || genderLabel(id) }
}

type Nodes = readonly OrderFilterNode[] | undefined
type NodeId = string | number | undefined

export const orderFilterOptions = (nodes: Nodes = []) =>
  nodes.map(({ id, name, price, price_type, child }) => ({
    id,
    name,
    description:
      price !== undefined && price_type !== undefined
        ? `参考价 ${formatNumber(price)}/${priceUnitLabel(price_type)}`
        : undefined,
    hasChildren: child.length > 0,
  }))

export const findOrderFilterNode = (nodes: Nodes, id: NodeId): OrderFilterNode | undefined =>
  id ? nodes?.find((node) => node.id === `${id}`) : undefined

/** The service at the end of a complete path. */
export const resolveOrderFilterPath = (
  game: OrderFilterNode | undefined,
  modeId: NodeId,
  levelId: NodeId,
  serviceId: NodeId,
): OrderFilterNode | undefined =>
  [modeId, levelId, serviceId].reduce<OrderFilterNode | undefined>(
    (node, id) => findOrderFilterNode(node?.child, id),
    game,
  )

export function companionOptionsOf(service: OrderFilterNode | undefined): CompanionOption[] {
  if (!service) return []
  if (service.companion.length > 0) return service.companion
  const only = normalizeCompanionType(service.companion_type)
  return (only ? [only] : companionTypeIds).map(companionOption)
}

export const companionCountOf = (options: readonly CompanionOption[], id: number): number =>
  options.find((option) => option.id === id)?.count ?? 1

const everyGender = [0, 1, 2].map((id) => ({ id, name: genderLabel(id) }))

export const genderOptionsOf = (service: OrderFilterNode | undefined): GenderOption[] =>
  service?.gender.length ? service.gender : everyGender

/** How many people a request asks for. */
export const requiredTalentCountOf = (
  companionTypeId: number,
  options?: readonly CompanionOption[],
): number =>
  options
    ? companionCountOf(options, companionTypeId)
    : (normalizeCompanionType(companionTypeId) ?? 1)
