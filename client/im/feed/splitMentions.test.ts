/*
 * Checks where a text is cut into mentions and plain parts, written as one string with "|" between
 * them.
 */
import { expect, test } from 'vitest'
import { splitMentions } from './splitMentions'

/** As shown: mentions in angle brackets. */
const shown = (text: string, hasMentions = true) =>
  splitMentions(text, hasMentions)
    .map(({ type, value }) => (type === 'mention' ? `<${value}>` : value))
    .join('|')

test.each([
  ['@夜航 船长\u00a0来吗', '<@夜航 船长>|\u00a0来吗'],
  ['@夜航 船长 来吗', '<@夜航>| 船长 来吗'],
  ['在吗@a b  \u00a0和@c-1.d\u00a0', '在吗|<@a b>|\u00a0和|<@c-1.d>|\u00a0'],
  ['@北野', '<@北野>'],
  ['@ 谁', '@ 谁'],
  ['', ''],
])('%j reads %j', (text, expected) => expect(shown(text)).toBe(expected))

test('nobody is highlighted in a message that mentions nobody', () => {
  expect(shown('@北野 来吗', false)).toBe('@北野 来吗')
})
