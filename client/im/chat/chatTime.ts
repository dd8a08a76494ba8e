import { daysAgo, localDate } from '@/client/core/time/calendar'
import { parseServerTime } from '@/client/core/time/serverTime'

const clock = new Intl.DateTimeFormat('sv', { timeStyle: 'short' })

/** "09:07" today, "03-05 09:07" on other days; the empty text for no time. */
export function formatChatTime(value: unknown): string {
  const time = parseServerTime(value)
  if (time === undefined) return ''
  const date = daysAgo(time) === 0 ? '' : `${localDate(time).slice(5)} `
  return date + clock.format(time)
}
