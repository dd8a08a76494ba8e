// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ChatMessage, FeedItem } from '../model/chatTypes'
import RoomFeedList from './RoomFeedList.vue'

/**
 * The id is made of sender and text, so the same words from the same user would collide. `more`
 * comes last and can replace the time or add a quote.
 */
const message = (uid: number, text: string, more: Partial<ChatMessage> = {}): FeedItem => {
  const id = `${uid} ${text}`
  const member = { id: `t_${uid}`, uid, name: `用户${uid}`, role: '', avatar: '' }
  const said = { id, timestamp: Date.now(), content: { type: 'text' as const, text } }
  return {
    type: 'message',
    id,
    message: { ...said, member: { ...member, presence: 'online' }, ...more },
  }
}

/**
 * User 9 is the reader throughout. The list is attached to the document because `menuOf` searches
 * the whole of it, not just the list.
 */
function show(items: FeedItem[], props: Partial<InstanceType<typeof RoomFeedList>['$props']> = {}) {
  const own = { selfMemberIds: ['9'], selfMentionNames: ['小鹿'] }
  return mount(RoomFeedList, { props: { items, ...own, ...props }, attachTo: document.body })
}

/**
 * Gives the entries joined by commas, or an empty string when no menu has opened.
 */
async function menuOf(list: ReturnType<typeof show>, place: string) {
  await list.get(place).trigger('contextmenu')
  await flushPromises()
  const entries = [...document.querySelectorAll('[role=menuitem]')]
  return entries.map((entry) => entry.textContent?.trim()).join()
}

beforeEach(() => setActivePinia(createPinia()))
// Otherwise `menuOf` could find entries that an earlier test left behind.
afterEach(() => {
  document.body.innerHTML = ''
})

const privateChat = { mentionOnly: true, disableMention: true, enableAvatarActions: true }
// `enableAvatarActions` brings back profile, gift and report in a conversation, but neither the
// mention nor the private message.
test.each([
  ['a room', 5, {}, '查看资料,用户5,私信 TA,打赏,举报'],
  ['a room, the own', 9, {}, '查看资料'],
  ['a group', 5, { mentionOnly: true }, '用户5'],
  ['a conversation', 5, privateChat, '查看资料,打赏,举报'],
  ['a room without mentions', 5, { disableMention: true }, '举报'],
  ['a chat that allows nothing', 5, { ...privateChat, enableAvatarActions: false }, ''],
])('the menu of an avatar in %s', async (_, uid, flags, expected) => {
  expect(await menuOf(show([message(uid, '好')], flags), 'article button')).toBe(expected)
})

// The time for taking back one's own message ends between 100 and 121 seconds. Who manages
// messages is offered deletion for those of others.
test.each([
  [9, 100, {}, '复制文本,引用,撤回消息'],
  [9, 121, {}, '复制文本,引用'],
  [5, 1, { canManageMessages: true }, '复制文本,引用,删除消息'],
])("the menu of %d's message after %d s", async (uid, seconds, flags, expected) => {
  const old = message(uid, '好', { timestamp: Date.now() - 1000 * seconds })
  expect(await menuOf(show([old], flags), 'article .select-text')).toBe(expected)
})

// An id or a name in the text is enough by itself. One's own message to everybody doesn't count.
test.each([
  ['by id', message(5, '在吗', { atUserIds: ['t_9'] }), true],
  ['with everybody', message(5, '在吗', { atUserIds: ['@TIM#SYSTEM'] }), true],
  ['by name', message(5, '@小鹿 在吗'), true],
  ['by another name', message(5, '@小北 在吗', { atUserIds: ['t_8'] }), false],
  ['by himself', message(9, '在吗', { atUserIds: ['@TIM#SYSTEM'] }), false],
])('the user is mentioned %s', (_, item, expected) => {
  expect(show([item]).text().includes('@我')).toBe(expected)
})

test('what was taken back isn’t readable in its answers either', async () => {
  const text = '密码是 1234'
  // The quote carries its own copy of the text, so hiding the message alone would leave it
  // readable here. Its id is built as in `message` and leads to the one taken back.
  const quote = { id: `5 ${text}`, uid: 't_5', user: '用户5', text, type: 'text' } as const
  const list = show([message(5, text, { revoked: true }), message(9, '好', { quote })])
  expect(list.get('article').text()).toContain('消息已撤回')
  await list.get('[aria-label=引用详情]').trigger('click')
  await flushPromises()
  // The whole document is searched, as the details may open outside the list.
  expect(document.body.textContent).not.toContain('1234')
})
