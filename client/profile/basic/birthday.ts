import { type CalendarDate, parseDate } from '@internationalized/date'

/** YYYY-MM-DD, whichever way the server has kept it; empty when it can't be read. */
export function normalizeBirthday(text?: string | null): string {
  const stored = (text ?? '').trim()
  const [date] = /^\d{4}-\d{2}-\d{2}/.exec(stored) ?? []
  const [, year, month = '', day = ''] = /^(\d{4})\/(\d{1,2})\/(\d{1,2})/.exec(stored) ?? []
  return date ?? (year ? [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-') : '')
}

/** Never by way of `Date`, which moves the day in half of the world's time zones. */
export function calendarDateOf(birthday: string): CalendarDate | undefined {
  try {
    return parseDate(birthday)
  } catch {
    // No calendar has a day like 1990-13-45.
    return undefined
  }
}

/** The last day of each sign, as month and day in one number. */
const zodiacSigns: [lastDay: number, sign: string][] = [
  [119, '摩羯座'],
  [218, '水瓶座'],
  [320, '双鱼座'],
  [419, '白羊座'],
  [520, '金牛座'],
  [621, '双子座'],
  [722, '巨蟹座'],
  [822, '狮子座'],
  [922, '处女座'],
  [1023, '天秤座'],
  [1122, '天蝎座'],
  [1221, '射手座'],
  [9999, '摩羯座'],
]

export function zodiacSignOf(birthday: string): string {
  const [, month, day] = /^\d{4}-(\d{2})-(\d{2})$/.exec(birthday) ?? []
  return zodiacSigns.find(([lastDay]) => Number(`${month}${day}`) <= lastDay)?.[1] ?? ''
}

export const birthdayLabel = (birthday: string): string =>
  [birthday, zodiacSignOf(birthday)].filter(Boolean).join(' · ')
