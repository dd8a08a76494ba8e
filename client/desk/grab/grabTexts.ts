import { DIAMOND, formatNumber } from '@/client/core/api/currency'
import { formatDateTime } from '@/client/core/time/serverTime'
import { companionTypeName } from '@/client/ordering/domain/companionTypes'
import { genderRequirementLabel, priceUnitLabel } from '@/client/ordering/domain/labels'
import type { GrabRequest } from './grabApi'

const diamonds = (amount: number) => `${formatNumber(amount)} ${DIAMOND.name}`

export function grabTitle(request: GrabRequest): string {
  const { game_name, mode_name, level_name, service_name, companion_type } = request
  const kinds = [mode_name, level_name, service_name, companionTypeName(companion_type)]
  return `${game_name || '陪玩需求'}：${[...new Set(kinds.filter(Boolean))].join(' / ')}`
}

/** What the talent may expect; the price is agreed on when the customer chooses. */
export const referenceTotal = ({ price, quantity, add_price }: GrabRequest): number =>
  (price + add_price) * Math.max(quantity, 1)

const quantityText = ({ quantity, price_type }: GrabRequest) =>
  `${quantity} ${priceUnitLabel(price_type)}`

export const unitPriceLabel = '参考单价'

export const grabFacts = (request: GrabRequest): [label: string, value: string][] => [
  [unitPriceLabel, `${diamonds(request.price)}/${priceUnitLabel(request.price_type)}`],
  ['数量', quantityText(request)],
  [
    '陪玩要求',
    `${companionTypeName(request.companion_type)} · ${genderRequirementLabel(request.talent_gender)}`,
  ],
  ['加价', diamonds(request.add_price)],
  ['下单时间', formatDateTime(request.created_at)],
  ['抢单截止', formatDateTime(request.expire_at)],
]

export const buyerName = ({ nickname, uid }: GrabRequest): string =>
  nickname || (uid > 0 ? `用户 ${uid}` : '下单用户')

/** What the audition room says of the request. */
export function auditionInfoRows(request: GrabRequest): { label: string; value: string }[] {
  const rows = [
    ['游戏', request.game_name || '—'],
    ['服务', request.service_name || '—'],
    ['陪玩', companionTypeName(request.companion_type)],
    ['数量', quantityText(request)],
    ['参考总额', diamonds(referenceTotal(request))],
    ['抢单截止', formatDateTime(request.expire_at)],
    ['备注', request.remark],
  ] as const
  return rows.filter(([, value]) => value).map(([label, value]) => ({ label, value }))
}
