import { afterEach, expect, test, vi } from 'vitest'
import { noticeDateLabel, noticeFields } from './notices'

afterEach(() => vi.useRealTimers())

test.each([
  ['2027-01-10 20:00:00', /^\d\d:\d\d$/],
  ['2027-01-09 20:00:00', /^昨天$/],
  // In the far east it's the next day by then.
  ['2027-01-05 20:00:00', /^2027-01-0[56]$/],
  ['刚刚', /^刚刚$/],
  [undefined, /^$/],
])('a notice of %s stands under %o', (createdAt, label) => {
  vi.setSystemTime('2027-01-10T12:30:00Z')
  expect(noticeDateLabel(createdAt)).toMatch(label)
})

test.each([
  [{ order_no: 'LM1', game: '' }, [{ label: '订单号', value: 'LM1' }]],
  [undefined, [{ label: '内容', value: '您好' }]],
])('with %o a notice tells %o', (extra, fields) =>
  expect(noticeFields({ id: 1, content: '您好', extra })).toEqual(fields),
)
