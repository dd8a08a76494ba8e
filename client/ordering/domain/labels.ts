import { numberOf } from '@/client/core/api/readers'

const talentGenderLabels = new Map<unknown, string>([
  [1, '男陪'],
  [2, '女陪'],
])

export const genderLabel = (gender: unknown): string => talentGenderLabels.get(gender) ?? '不限'

/** For places that don't say what the label is about. */
export const genderRequirementLabel = (gender: unknown): string =>
  talentGenderLabels.get(gender) ?? '不限性别'

/** What a price is for and a quantity counts: hours, or rounds of the game. */
export const priceUnitLabel = (priceType: unknown): '小时' | '局' =>
  numberOf(priceType) === 2 ? '小时' : '局'

/** "2局 · 3陪"; a single companion goes without saying. */
export const withCompanions = (quantityText: string, companions: number): string =>
  companions > 1 ? `${quantityText} · ${companions}陪` : quantityText

/** The number may have got lost on the way. */
export const orderPlacedText = (orderNo: string): string =>
  ['下单成功', orderNo].filter(Boolean).join('：')
