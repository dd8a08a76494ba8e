import { type RawRecord, readPositiveInteger } from '@/client/core/api/readers'
import {
  type CompanionOption,
  companionOption,
  toCompanionOptions,
} from '@/client/ordering/domain/companionTypes'
import { orderTalents } from '@/client/ordering/domain/orderRecords'
import { positiveOr } from '@/client/ordering/domain/quantities'
import type { TalentGameSkill, TalentService } from '../shared/talentSkills'

type Skill = TalentGameSkill | undefined
type Service = TalentService | undefined

/** The service that the skill's card shows, else the first. */
export const defaultServiceId = (skill: Skill): number | undefined => {
  const services = skill?.services ?? []
  const shown = services.find(({ club_service_id }) => club_service_id === skill?.club_service_id)
  return (shown ?? services[0])?.id
}

export const serviceCompanionOptions = (
  service: Service,
): [CompanionOption, ...CompanionOption[]] => {
  const [first = companionOption(1), ...others] = toCompanionOptions(service?.companion)
  return [first, ...others]
}

/** What the order is placed with: a service, or a skill that has none. */
export const orderServiceId = (skill: Skill, service: Service): number =>
  service?.id ?? positiveOr(skill?.club_service_id, skill?.id ?? 0)

/** By which the server finds the teammates who offer the same, and their prices. */
export const teammateServiceId = (skill: Skill, service: Service): number =>
  positiveOr(service?.club_service_id, skill?.club_service_id ?? 0)

/** Whether a row of the order list may be this talent's; not every row names who serves. */
export function mayBeOf(order: RawRecord, talentId: number): boolean {
  const ids = orderTalents(order).map(({ talent_id }) => readPositiveInteger(talent_id))
  return ids.includes(talentId) || !ids.some(Boolean)
}

/** The list price; teammates without a price of their own get the talent's. */
export function quickOrderTotal(
  unitPrice: number,
  teammates: readonly { price?: number }[],
  quantity: number,
): number {
  const unit = Math.max(0, unitPrice)
  const mates = teammates.reduce((sum, { price }) => sum + positiveOr(price, unit), 0)
  return (unit + mates) * Math.max(0, quantity)
}
