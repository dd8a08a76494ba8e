import { expect, test, vi } from 'vitest'
import { computed } from 'vue'

// The clocks there go back on 25 October 2026, and forward on 28 March 2027.
process.env.TZ = 'Europe/Berlin'
vi.useFakeTimers()
const { formatChatTime } = await import('./chatTime')
const { noticeDateLabel } = await import('../message-window/notices')

test('what stays on the screen over midnight stands under its date', () => {
  vi.setSystemTime('2026-07-01T23:58:50+02:00')
  const written = Date.parse('2026-07-01T21:02:00+02:00')
  const time = computed(() => formatChatTime(written))
  const label = computed(() => noticeDateLabel('2026-07-02 03:02:00'))
  expect([time.value, label.value]).toEqual(['21:02', '21:02'])
  vi.advanceTimersByTime(120_000)
  expect([time.value, label.value]).toEqual(['07-01 21:02', '昨天'])
  expect(formatChatTime(Date.now())).toBe('00:00')
})

test.each([
  ['2026-10-25T23:30:00+01:00', '2026-10-24T00:10:00+02:00', '昨天'],
  ['2027-03-29T00:30:00+02:00', '2027-03-28T12:00:00+02:00', '昨天'],
  ['2027-03-29T00:30:00+02:00', '2027-03-27T23:50:00+01:00', '2027-03-27'],
])('at %s a notice of %s stands under %s, however long the day between was', (now, then, label) => {
  vi.setSystemTime(now)
  expect(noticeDateLabel(then)).toBe(label)
})
