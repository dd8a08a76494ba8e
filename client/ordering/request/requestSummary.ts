import { DIAMOND, formatDiamonds, formatNumber } from '@/client/core/api/currency'
import { numbersOf, type RawRecord, textsOf } from '@/client/core/api/readers'
import { companionTypeName } from '../domain/companionTypes'
import { genderLabel, priceUnitLabel } from '../domain/labels'

export type RequestSummary = NonNullable<ReturnType<typeof toRequestSummary>>

/** What a published request asks for; nothing until the server has told what it is about. */
export function toRequestSummary(detail: RawRecord | null) {
  const record = detail ?? {}
  const texts = textsOf(record, 'game_name', 'service_name', 'game_icon', 'remark', 'expire_at')
  const numbers = {
    ...numbersOf(record, 'companion_count', 'talent_gender', 'quantity', 'unit_price', 'price'),
    ...numbersOf(record, 'add_price', 'coupon_id'),
  }
  if (!texts.game_name && !texts.service_name) return
  const unit = priceUnitLabel(record.price_type)
  const companions = numbers.companion_count > 0 ? ` · ${numbers.companion_count}人` : ''
  return {
    gameName: texts.game_name || '—',
    gameIcon: texts.game_icon,
    serviceName: texts.service_name || '—',
    wishes: [
      ['陪玩', `${companionTypeName(record.companion_type)}${companions}`],
      ['性别', genderLabel(numbers.talent_gender)],
      ['数量', `${Math.max(1, numbers.quantity)}${unit}`],
    ] as const,
    unitPrice: `${formatNumber(numbers.unit_price || numbers.price)} ${DIAMOND.name}/${unit}`,
    addPrice: numbers.add_price,
    /** A voucher of customer service pays for all of it. */
    isPaidByCoupon: numbers.coupon_id > 0,
    remark: texts.remark,
    expiresAt: texts.expire_at,
  }
}

/** What the talents see of it in the audition room. */
export function orderInfoRows(summary: RequestSummary, amount: number) {
  const rows: (readonly [label: string, value: string])[] = [
    ['游戏', summary.gameName],
    ['服务', summary.serviceName],
    ...summary.wishes,
    ['订单金额', amount > 0 ? formatDiamonds(amount) : ''],
    ['备注', summary.remark],
  ]
  return rows.filter(([, value]) => value).map(([label, value]) => ({ label, value }))
}
