/*
 * Gives accounts a past: a bank card for one of them and wallet logs for those with enough
 * balance. The logs are made by the same book that live calls use, and whatever it changes beyond
 * the log is evened out or put back afterwards.
 */
import { beijingTime } from '../clock'
import type { World } from '../world'
import { book } from './rules'

type Movement = [code: 'zs' | 'ml', amount: number, action: string, remark?: string]

/** Comes to nothing, so that it can go before any balance; oldest first. */
const movements: Movement[] = [
  ['zs', 300, '钻石充值'],
  ['zs', -84, '下单', '群星峡谷 · 技术上分'],
  ['ml', 168, '订单结算', '群星峡谷 · 技术上分'],
  ['zs', -66, '赠送礼物', '玫瑰花束 × 3'],
  ['zs', 35, '订单退款', '云上棋局 · 标准对局'],
  ['ml', 72, '订单结算', '荒野猎场 · 娱乐陪玩'],
  ['zs', -120, '商城购买', '极光头像框 30天'],
  ['zs', 5, '签到奖励'],
  ['ml', 60, '礼物收益', '流星雨 × 1'],
  ['zs', -100, '充值店存卡', '海湾卡'],
  ['ml', -300, '兑换钻石'],
  ['zs', 30, '心币兑换'],
]

/** One of those who earn has told already where to. */
export function addBankCards(world: World) {
  // Without this account nothing is evaluated, so lastId doesn't move either.
  world.accounts.get(10002)?.bank_cards.push({
    id: ++world.lastId,
    real_name: '陆星辰',
    idcard: '3301**********0012',
    bank_name: '江城银行',
    bank_card_no: '6217 **** **** 6021',
    bank_branch: '滨江支行',
    bank_mobile: '138****0002',
  })
}

export function addWalletLogs(world: World) {
  for (const account of world.accounts.values()) {
    const { spend_zs } = account
    // Within a round the diamonds fall at most 30 below their start, after the store card, so a
    // balance of 300 or more never shows a negative one in the log.
    const past = movements.filter(([code]) => account[code] >= 300)
    for (let month = 0; month < 6; month++) {
      for (const movement of past) book(account, ...movement)
    }
    // book counts each spending, 370 diamonds a round, which would otherwise raise the total by
    // 2,220.
    account.spend_zs = spend_zs
    // book stamps the present time and puts the newest entry first, so a higher place means
    // further back. The 72 entries of an account with both currencies reach back 28,800 minutes,
    // or 20 days.
    for (const [place, entry] of account.wallet_log.entries()) {
      entry.created_at = beijingTime(-(place + 1) * 400)
    }
  }
}
