import type { TalentService } from './skillApi'

/** What is wrong with an entered price. */
export function skillPriceError(text: string): string {
  if (!text.trim()) return '请输入价格'
  return /^\d+$/.test(text.trim()) ? '' : '价格需为非负整数'
}

/** The club sets how far its talents may go from its own price. */
export const clampSkillPrice = (
  price: number,
  { min_price, max_price }: Pick<TalentService, 'min_price' | 'max_price'>,
): number => Math.min(Math.max(price, min_price), max_price)
