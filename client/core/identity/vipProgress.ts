import { readNumber } from '../api/readers'
import type { VipInfo } from '../api/userRecords'

const VIP_LEVELS = 8

/** The level whose colours a badge wears. */
export function vipLevel({ id }: Pick<VipInfo, 'id'>): number {
  const level = Math.trunc(Number(id))
  return Number.isNaN(level) ? 1 : Math.min(Math.max(level, 1), VIP_LEVELS)
}

function wholeNumber(value: unknown): number | undefined {
  const number = readNumber(value)
  return number === undefined ? undefined : Math.max(0, Math.trunc(number))
}

/** How far a user has come towards the next VIP level; none while the growth isn't known. */
export function vipProgress(vip: VipInfo): { percent: number; line: string } | undefined {
  const exp = wholeNumber(vip.exp)
  if (exp === undefined) return
  const need = wholeNumber(vip.exp_to_next) ?? wholeNumber(vip.next_vip?.exp_to_next)
  const nextExp = wholeNumber(vip.next_exp) ?? wholeNumber(vip.next_vip?.next_exp)

  if (!vip.next_vip || nextExp === 0 || need === 0) {
    return { percent: 100, line: `当前${exp}，已达最高等级` }
  }
  const target = nextExp ?? (need === undefined ? undefined : exp + need)
  return {
    percent: target ? Math.min((exp / target) * 100, 100) : 0,
    line: target && need !== undefined ? `当前${exp}，距下一级需${need}` : `当前${exp}`,
  }
}
