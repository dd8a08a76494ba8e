import { expect, test } from 'vitest'
import { filterVisibleGroupChats, isActiveGroupChat, normalizeGroupChat } from './groupChat'

test.each([
  ['groupclub-1', 'club-1'],
  [' GROUP7 ', '7'],
  ['GROUP', 'GROUP'],
])('the group chat %s is known as %s', (im_group_id, expected) =>
  expect(normalizeGroupChat({ im_group_id }).im_group_id).toBe(expected),
)

test('ended group chats are hidden', () => {
  const chats = [{ status: 2 }, {}, { status: 1 }, { status: 0 }]
  expect(filterVisibleGroupChats(chats)).toEqual([{}, { status: 1 }, { status: 0 }])
  expect(chats.filter(isActiveGroupChat)).toEqual([{}, { status: 0 }])
})
