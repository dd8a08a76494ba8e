import { numberOf, toFiniteNumber, trimmedText } from '@/client/core/api/readers'
import {
  TalentOrderRole,
  TalentOrderStatus,
  talentOrderStatusLabels,
} from '@/client/core/api/talentOrder'
import { isRecord } from '@/shared/utils/isRecord'

/** A row of the user's talent orders as the server sends it; any field may be missing. */
type TalentOrderRow = Record<string, unknown>

export interface OrderTalent {
  uid?: number
  name: string
  avatar?: string
}

export const detailOf = ({ detail }: TalentOrderRow): TalentOrderRow =>
  isRecord(detail) ? detail : {}

const isOrderStatus = (status: number): status is TalentOrderStatus =>
  status in talentOrderStatusLabels

export function talentOrderStatusOf(row: TalentOrderRow): TalentOrderStatus | null {
  const status = toFiniteNumber(row.status, -1)
  return isOrderStatus(status) ? status : null
}

export function orderDisplayTitle(row: TalentOrderRow): string {
  const title = trimmedText(row.title)
  const body = trimmedText(row.body)
  return (
    trimmedText(row.service_name) ||
    (title && body && `${title}: ${body}`) ||
    body ||
    title ||
    trimmedText(row.game_name) ||
    '陪玩订单'
  )
}

export const orderRemarkOf = (row: TalentOrderRow): string =>
  trimmedText(row.remark) || trimmedText(detailOf(row).remark)

export function orderTalentsOf(row: TalentOrderRow): OrderTalent[] {
  const detail = detailOf(row)
  const talents = [row.talents, row.talent, detail.talents, detail.talent].find(
    (list): list is unknown[] => Array.isArray(list) && list.length > 0,
  )
  return (talents ?? [])
    .filter(isRecord)
    .map(toOrderTalent)
    .filter(({ name }) => name)
}

function toOrderTalent(talent: Record<string, unknown>): OrderTalent {
  const uid = numberOf(talent.uid ?? talent.talent_uid)
  const avatar = trimmedText(talent.avatar)
  return { name: trimmedText(talent.nickname), ...(uid && { uid }), ...(avatar && { avatar }) }
}

export function orderCompanionCount(row: TalentOrderRow, fallback: number): number {
  const counts = [row, detailOf(row)].map(({ companion_count, companion_type }) =>
    toFiniteNumber(companion_count, numberOf(companion_type)),
  )
  return Math.max(1, Math.floor(counts.find((count) => count > 0) ?? fallback))
}

export const talentOrderRoleFor = (hasClub: boolean): TalentOrderRole =>
  hasClub ? TalentOrderRole.TALENT : TalentOrderRole.BUYER

interface CancellableOrder {
  status: TalentOrderStatus | null
  /** Customer service placed the order and the customer hasn't confirmed it yet. */
  needsCustomerConfirm: boolean
}

/** For the order drawer; the order centre's lists have `canCancelOrder`. */
export const canCancelAsBuyer = (order: CancellableOrder, role: TalentOrderRole): boolean =>
  role === TalentOrderRole.BUYER &&
  (order.needsCustomerConfirm || order.status === TalentOrderStatus.PENDING_ACCEPT)
