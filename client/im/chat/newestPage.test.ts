import { expect, test } from 'vitest'
import type { FeedItem } from '../model/chatTypes'
import { isOnItsWay, newestTime } from './feedItems'
import { withNewest } from './newestPage'

const member = { id: 't_1', uid: 1, name: '', role: '', avatar: '', presence: 'online' } as const

/** A message is named by a letter, whose place is the time it was written; more of that time by digits. */
function itemOf(name: string): FeedItem {
  const [letter = '', mark] = name
  const timestamp = letter.toLowerCase().charCodeAt(0) - 96
  if (mark === '!') return { type: 'notice', id: name, tone: 'join', text: '', timestamp }
  const message = {
    id: name,
    imMsgSeq: 10 * timestamp + (Number(mark) || 0),
    timestamp,
    member,
    revoked: mark === 'x',
    content: { type: 'text', text: letter } as const,
  }
  return { type: 'message', id: name, message, optimistic: mark === '…' }
}
const itemsOf = (names: string) => names.split(' ').filter(Boolean).map(itemOf)
const wordsOf = (items: readonly FeedItem[]) =>
  items
    .map((item) => (item.type === 'message' && item.message.revoked ? `${item.id[0]}x` : item.id))
    .join(' ')

/** Where the page begins, when older messages aren't on it. */
const [fromB, fromD, all] = [2, 4, 0]

test.each([
  ['nothing new', 'a b c', '', 'b c', fromB, 'a b c'],
  ['what was missed', 'a b', 'e', 'b c d e', fromB, 'a b c d e'],
  ['missed below a notice', 'a b b!', 'd!', 'b c', fromB, 'a b b! c d!'],
  ['missed above what is on its way', 'a b c…', '', 'a b d', all, 'a b d c…'],
  ['missed above what is newer', 'a d', 'e', 'a b c', all, 'a b c d e', 'a b c e'],
  ['taken back, others follow', 'a b c', '', 'b d', fromB, 'a b d'],
  ['taken back, of the time when the page begins', 'a b b2 c', '', 'b c', fromB, 'a b c'],
  ['taken back, the page says so', 'a b c', '', 'b cx d', fromB, 'a b cx d'],
  ['known as taken back', 'a bx c', '', 'a c', all, 'a bx c'],
  ['the first of a chat taken back', 'a b', '', 'b', all, 'b'],
  ['taken back, only signals are left of that time', 'a c d', '', 'd', fromB, 'a d'],
  ['missed above what is heard since', '', 'c', 'a b', all, 'a b c'],
  ['arrived since, and late', 'a b', 'c', 'a b', all, 'a b c'],
  ['the newest taken back, or late', 'a b c', '', 'a b', all, 'a b c', 'a b'],
  ['all taken back, or late', 'a b', '', '', all, 'a b', ''],
])('%s', (_, known, since, items, begin, first, last = first) => {
  const page = { items: itemsOf(items), since: begin, until: newestTime(itemsOf(items)) }
  const before = itemsOf(known).filter((item) => !isOnItsWay(item))
  const look = (isLast: boolean) =>
    wordsOf(withNewest(itemsOf(`${known} ${since}`), page, before, { isLast }).items)
  expect([look(false), look(true)]).toEqual([first, last])
})

test('where more may have been missed, the history begins anew', () => {
  const page = { items: itemsOf('d e'), since: fromD, until: 5 }
  const { items } = withNewest(itemsOf('a b b! c… f'), page, itemsOf('a b b!'), { isAnew: true })
  expect(wordsOf(items)).toBe('d e c… f')
})
