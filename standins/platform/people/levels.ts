/*
 * Derives the VIP and level records that profiles show from a user's vip_id, level and uid and the
 * account's spending. Nothing is stored, so a change of those values shows at the next call.
 */
import type { World } from '../world'
import type { User } from './records'

const vipNames = ['青铜', '白银', '黄金', '铂金', '钻石', '星耀', '王者', '传奇']
/**
 * Both lists are indexed by id - 1, so they must stay equally long and in the same order.
 */
const vipSteps = [100, 1000, 5000, 20_000, 60_000, 150_000, 400_000, 1_000_000]

/** The VIP record of a user; none below the first step. */
export function vipOf({ origin, accounts }: World, user: User) {
  const { vip_id: id } = user
  if (id === 0) return null
  // Never below the step of the VIP level held. With vip_id 4 and 46,300 spent, the step is
  // 20,000, exp is 46,300 and 13,700 remain to 60,000.
  const exp = Math.max(accounts.get(user.uid)?.spend_zs ?? 0, vipSteps[id - 1] ?? 0)
  // The index is id, not id - 1, so this is the following step. At the top level it is 0, which
  // makes next_vip null.
  const next_exp = vipSteps[id] ?? 0
  return {
    ...vipStep(origin, id),
    vip_url: `${origin}/pages/vip`,
    exp,
    next_exp,
    exp_to_next: Math.max(0, next_exp - exp),
    next_vip: next_exp > 0 ? { ...vipStep(origin, id + 1), next_exp } : null,
  }
}

export const vipStep = (origin: string, id: number) => ({
  id,
  name: vipNames[id - 1] ?? '',
  name_en: `VIP${id}`,
  icon: `${origin}/images/vip/small-${id}.svg`,
  big_icon: `${origin}/images/vip/big-${id}.svg`,
})

export function levelOf(world: World, user: User) {
  const { level } = user
  const stepOf = (level: number) => level * level * 120
  // The uid adds at most 60 * level, less than the gap to the next level. Level 26 of uid 10001
  // gives 81,120 + 1,300 = 82,420, with 5,060 to go to 87,480.
  const level_exp = stepOf(level) + (user.uid % 7) * 10 * level
  return {
    level,
    level_name: `荣誉 ${level} 级`,
    level_icon: levelIcon(world, level),
    level_exp,
    next_level_exp: stepOf(level + 1),
    exp_to_next: stepOf(level + 1) - level_exp,
    vip: vipOf(world, user),
  }
}

export const levelIcon = ({ origin }: World, level: number) =>
  `${origin}/images/level/Small_${level}.png`
