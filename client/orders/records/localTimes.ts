const dateText = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[ T](\d{1,2}):(\d{2})(?::(\d{2}))?)?$/
const zonedText = /^\d{4}-\d{2}-\d{2}[T ].*(Z|[+-]\d{2}:?\d{2})$/i
const noTime = ['', '-', '—']
const dayMs = 86_400_000

/** The times of orders are read in this computer's own zone, unless a text names one. */
function readDate(value: unknown): Date | undefined {
  const date =
    typeof value === 'string' ? fromText(value.trim()) : new Date(Number(value ?? Number.NaN))
  return date && Number.isFinite(date.getTime()) ? date : undefined
}

function fromText(text: string): Date | undefined {
  const [, year, month, day, hours, minutes, seconds] = dateText.exec(text) ?? []
  if (year) {
    const time = [hours, minutes, seconds].map((part) => Number(part ?? 0))
    return new Date(Number(year), Number(month) - 1, Number(day), ...time)
  }
  return zonedText.test(text) ? new Date(text) : undefined
}

const two = (number: number) => String(number).padStart(2, '0')
const clockOf = (date: Date) => `${two(date.getHours())}:${two(date.getMinutes())}`
const monthAndDay = (date: Date) => [two(date.getMonth() + 1), two(date.getDate())] as const

/** "2024-03-05 09:07"; a text that is no time stays as it is. */
export function formatOrderTime(text: string | null | undefined): string {
  if (!text?.trim()) return '—'
  const date = readDate(text)
  return date ? `${date.getFullYear()}-${monthAndDay(date).join('-')} ${clockOf(date)}` : text
}

/** How long ago a time was: "3分钟前", "昨天 09:07", "03月05日 09:07". */
export function formatRelativeTime(value: unknown, { empty = '—' } = {}): string {
  const date = readDate(value)
  if (!date) {
    const text = String(value ?? '').trim()
    return noTime.includes(text) ? empty : text
  }
  const now = new Date()
  const age = Math.trunc((now.getTime() - date.getTime()) / 1000)
  if (age < 60) return '刚刚'
  if (age < 3600) return `${Math.floor(age / 60)}分钟前`

  // Whole days of the calendar: a day may have 23 or 25 hours.
  const daysAgo = Math.round((startOfDay(now) - startOfDay(date)) / dayMs)
  const day = ['今天', '昨天', '前天'][daysAgo]
  if (day) return `${day} ${clockOf(date)}`
  if (age < 604_800) return `${Math.floor(age / 86_400)}天前`
  const [month, dayOfMonth] = monthAndDay(date)
  const inYear = `${month}月${dayOfMonth}日 ${clockOf(date)}`
  const year = date.getFullYear()
  return year === now.getFullYear() ? inYear : `${year}年${inYear}`
}

const startOfDay = (date: Date) => new Date(date).setHours(0, 0, 0, 0)
