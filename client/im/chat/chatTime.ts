import { parseServerTime } from '@/client/core/time/serverTime'

/** In the Swedish way, which is also the one of these texts: "2024-03-05 09:07". */
const local = new Intl.DateTimeFormat('sv', { dateStyle: 'short', timeStyle: 'short' })

/** "09:07" today, "03-05 09:07" on other days; the empty text for no time. */
export function formatChatTime(value: unknown): string {
  const time = parseServerTime(value)
  if (time === undefined) return ''
  const text = local.format(time)
  const today = local.format().slice(0, 10)
  return text.startsWith(today) ? text.slice(11) : text.slice(5)
}
