import { beijingTime } from '../clock'
import type { World } from '../world'
import { book } from './rules'

type Movement = [code: 'zs' | 'ml', amount: number, action: string, remark?: string]

const movements: Movement[] = [
  ['zs', 300, '钻石充值'],
  ['zs', -84, '下单', '群星峡谷 · 技术上分'],
  ['zs', -66, '赠送礼物', '玫瑰花束'],
  ['ml', 168, '订单结算', '群星峡谷 · 技术上分'],
]

export function addWalletLogs(world: World) {
  for (const account of world.accounts.values()) {
    const past = movements.filter(([code]) => account[code] > 300)
    // The balances stand at the end of these movements.
    for (const [code, amount] of past) account[code] -= amount
    for (const movement of past) book(account, ...movement)
    for (const [place, entry] of account.wallet_log.entries()) {
      entry.created_at = beijingTime(-(place + 1) * 400)
    }
  }
}
