import { readText } from '@/client/core/api/readers'
import { daysAgo, localDate } from '@/client/core/time/calendar'
import { parseServerTime } from '@/client/core/time/serverTime'
import { formatChatTime } from '../chat/chatTime'
import type { NotificationItem } from './notificationApi'

const typeTitles = new Map([
  ['order', '订单通知'],
  ['club', '俱乐部通知'],
  ['companion', '陪玩通知'],
  ['activity', '活动通知'],
  ['lottery_win', '中奖通知'],
  ['operate', '运营消息'],
])

export const noticeTitle = ({ title, type = '' }: NotificationItem): string =>
  title || typeTitles.get(type) || '系统通知'

/** What a notice tells, by name; its whole text only when nothing is named. */
export function noticeFields({ extra = {}, content }: NotificationItem) {
  const named = [
    { label: '订单号', value: extra.order_no },
    { label: '状态', value: extra.status },
    { label: '金额', value: extra.amount },
    { label: '游戏', value: extra.game },
  ].filter(({ value }) => value)
  return named.length || !readText(content) ? named : [{ label: '内容', value: content }]
}

/** "09:07" today, then "昨天" and dates. A text that is no time stays as it is. */
export function noticeDateLabel(createdAt = ''): string {
  const time = parseServerTime(createdAt)
  if (time === undefined) return createdAt
  const days = daysAgo(time)
  if (days === 0) return formatChatTime(time)
  return days === 1 ? '昨天' : localDate(time)
}
