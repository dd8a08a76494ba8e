import { ref } from 'vue'

const calendar = new Intl.DateTimeFormat('sv', { dateStyle: 'short' })

/** "2024-03-05", where this computer is. */
export const localDate = (time: number): string => calendar.format(time)

const today = ref(localDate(Date.now()))
setInterval(() => {
  today.value = localDate(Date.now())
}, 60_000)

/** Whole days by the calendar: 1 for yesterday. Screens that show it follow the day. */
export function daysAgo(time: number): number {
  // A screen is drawn anew when this changes, and may be drawn just before it does.
  const now = today.value && localDate(Date.now())
  return (Date.parse(now) - Date.parse(localDate(time))) / 86_400_000
}
