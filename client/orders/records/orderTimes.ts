import { formatDateTime, parseServerTime } from '@/client/core/time/serverTime'

const dateText = /^\d{4}[-/]\d{1,2}[-/]\d{1,2}([ T]\d{1,2}:\d{2}(:\d{2})?)?$/
const zonedText = /^\d{4}-\d{2}-\d{2}[T ].*(Z|[+-]\d{2}:?\d{2})$/i
const noTime = ['', '-', '—']
const dayMs = 86_400_000

/** Where a time belongs there may be words, too. */
function readTime(value: unknown): number | undefined {
  const text = typeof value === 'string' ? value.trim() : undefined
  const isTime = text === undefined || dateText.test(text) || zonedText.test(text)
  return isTime ? parseServerTime(value) : undefined
}

/** "2024-03-05 09:07"; a text that is no time stays as it is. */
export function formatOrderTime(text: string | null | undefined): string {
  if (!text?.trim()) return '—'
  return readTime(text) === undefined ? text : formatDateTime(text)
}

/** How long ago a time was: "3分钟前", "昨天 09:07", "03月05日 09:07". */
export function formatRelativeTime(
  value: unknown,
  { empty = '—', now = Date.now() }: { empty?: string; now?: number } = {},
): string {
  const time = readTime(value)
  if (time === undefined) {
    const text = String(value ?? '').trim()
    return noTime.includes(text) ? empty : text
  }
  const age = Math.trunc((now - time) / 1000)
  if (age < 60) return '刚刚'
  if (age < 3600) return `${Math.floor(age / 60)}分钟前`

  const [date = '', clock] = formatDateTime(time).split(' ')
  const [today = ''] = formatDateTime(now).split(' ')
  const day = ['今天', '昨天', '前天'][(Date.parse(today) - Date.parse(date)) / dayMs]
  if (day) return `${day} ${clock}`
  if (age < 604_800) return `${Math.floor(age / 86_400)}天前`
  const [year = '', month, dayOfMonth] = date.split('-')
  const inYear = `${month}月${dayOfMonth}日 ${clock}`
  return today.startsWith(year) ? inYear : `${year}年${inYear}`
}
