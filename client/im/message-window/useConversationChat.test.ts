import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { setAuthToken } from '@/client/core/http/request'
import { ensureImLogin, ensureImLogout } from '@/client/core/im/client'
import type { ImSentMessage, NormalizedImMessage } from '@/client/core/im/vocabulary'
import { delay } from '@/shared/utils/delay'
import { eventually } from '@/standins/eventually'
import { callAs } from '@/standins/platform/callAs'
import { openImClient, openImPage } from '../host/testing/openImHost'
import type { FeedItem } from '../model/chatTypes'
import type { ConversationRef } from './conversationHistory'
import { useConversationChat } from './useConversationChat'
import { useConversationSending } from './useConversationSending'

const playMessageSound = vi.hoisted(() => vi.fn())
vi.mock('@/client/core/sound/useSounds', () => ({ useSounds: () => ({ playMessageSound }) }))
const showToast = vi.hoisted(() => vi.fn())
vi.mock('@/client/core/http/toast', () => ({ showToast }))

const platform = await openPlatform()
vi.stubGlobal('location', new URL(platform.url))
setActivePinia(createPinia())
openImPage()

beforeEach(async () => {
  platform.control.reset()
  setAuthToken(platform.control.signIn({ uid: people.customer }).token)
  await ensureImLogin()
  vi.clearAllMocks()
})

const self = `t_${people.customer}`
const talent = { conversationType: 'C2C', conversationId: `t_${people.talent}` } as const
const group = { conversationType: 'GROUP', conversationId: 'club-chat-1' } as const

/** The chat on the user's screen; `close` takes it away. */
function open(
  conversation: Parameters<typeof useConversationChat>[0],
  lastSeen?: readonly FeedItem[],
) {
  const scope = effectScope()
  const chat = scope.run(() => useConversationChat(conversation, lastSeen))
  if (!chat) throw new Error('The scope has ended')
  const close = () => scope.stop()
  onTestFinished(close)
  return { ...chat, close, shown: () => chat.feedItems.value.map(textOf) }
}

function textOf(item: FeedItem): string {
  if (item.type === 'gift') return item.gift.gift.name
  if (item.type === 'notice') return item.text
  const { content, revoked, quote } = item.message
  const text = content.type === 'text' ? content.text : content.type
  return `${quote ? `${quote.text} > ` : ''}${text}${revoked ? ' (revoked)' : ''}`
}

async function openPeer() {
  const peer = await openImClient(platform, people.talent)
  const told = (type: string) => peer.told<NormalizedImMessage[]>(type).flat()
  return {
    write: (text: string) => peer.ask<ImSentMessage>('sendC2cText', { userID: self, text }),
    recall: ({ ID: messageID }: NormalizedImMessage, from: ConversationRef = talent) =>
      peer.ask('revokeMessage', {
        ...from,
        ...(from.conversationType === 'C2C' && { conversationId: self }),
        messageID,
      }),
    say: (text: string, more: object = {}) =>
      peer.ask<ImSentMessage>('sendGroupTextAt', { groupID: group.conversationId, text, ...more }),
    heard: () => told('messageReceived').map(({ payload }) => payload?.text ?? 'file'),
    revoked: () => told('messageRevoked').map(({ payload }) => payload?.text),
  }
}

const picture = (name: string) => new File(['x'], name, { type: 'image/png' })

test.each([talent, group])(
  'the history of $conversationId comes page by page',
  async (conversation) => {
    const chat = open(conversation)
    await eventually(() => expect(chat.shown()).toHaveLength(15))
    for (let page = 0; chat.hasMore.value && page < 10; page++) await chat.loadMoreHistory()
    const times = chat.feedItems.value.map(
      (item) => item.type === 'message' && item.message.timestamp,
    )
    expect(times.length).toBeGreaterThan(25)
    expect(times).toEqual([...times].sort())
    expect(chat.hasMore.value).toBe(false)
  },
)

test('a chat that is opened again shows what was seen last until the newest is there', async () => {
  const peer = await openPeer()
  const before = open(talent)
  const { message } = await peer.write('写错了')
  await eventually(() => expect(before.shown().at(-1)).toBe('写错了'))
  before.close()
  await peer.recall(message)
  await peer.write('重新写')

  const again = open(talent, before.feedItems.value)
  expect(again.shown()).toEqual(before.shown())
  await eventually(() => expect(again.shown().at(-1)).toBe('重新写'))
  expect(again.shown()).not.toContain('写错了')
})

test('the only messages of a chat go when they were taken back while it was closed', async () => {
  const before = open(talent)
  await eventually(() => expect(before.shown()).toHaveLength(15))
  before.close()
  const path = '/chat/privateMsgList'
  platform.control.break({ path, code: 0, data: { total: 0, list: [] } })
  const again = open(talent, before.feedItems.value)
  await eventually(() => expect(again.shown()).toEqual([]))
})

test('a message just heard of is shown, however late the history knows it', async () => {
  const peer = await openPeer()
  const before = open(talent)
  await eventually(() => expect(before.shown()).toHaveLength(15))
  const path = '/chat/privateMsgList'
  const late = () => ({ path, times: 2, code: 0, data: { total: 0, list: [] } })
  await peer.write('看到了吗')
  await eventually(() => expect(before.shown().at(-1)).toBe('看到了吗'))
  before.close()

  platform.control.break(late())
  const again = open(talent, before.feedItems.value)
  await eventually(() => expect(again.historyLoading.value).toBe(false))
  expect(again.shown().at(-1)).toBe('看到了吗')
  again.close()
  platform.control.mend()

  platform.control.break(late())
  // The list has heard of it.
  const fromList = open({ ...talent, lastMessageTime: Date.now() / 1000 })
  await eventually(() => expect(fromList.shown().at(-1)).toBe('看到了吗'))
})

test('of two messages of one second none stays away, however late the history knows the other', async () => {
  const peer = await openPeer()
  await peer.write('看这张图')
  const path = '/chat/privateMsgList'
  const query = `target_uid=${people.talent}&page=1&size=15`
  const data = await callAs(platform, people.customer, `${path}?${query}`)
  platform.control.break({ path, times: 1, code: 0, data })
  const { message } = await peer.write('好看吗')
  const chat = open({ ...talent, lastMessageTime: message.time })
  await eventually(() => expect(chat.shown().slice(-2)).toEqual(['看这张图', '好看吗']))
})

test('a chat whose last message is there is read once, and no more than once when it fails', async () => {
  const path = '/chat/privateMsgList'
  const readings = () => platform.control.received({ path }).length
  const [last] = platform.world.messages.get(`${self} t_${people.talent}`)?.slice(-1) ?? []
  const opened = open({ ...talent, lastMessageTime: last?.time })
  await eventually(() => expect(opened.shown()).toHaveLength(15))
  const before = readings()
  platform.control.break({ path, code: 500 })
  const failing = open(talent)
  await eventually(() => expect(failing.failed.value).toBe(true))
  // As long as the first further look would wait.
  await delay(1200)
  expect([before, readings()]).toEqual([1, 2])
})

test('whoever scrolls up misses nothing when messages have been taken back', async () => {
  const peer = await openPeer()
  const chat = open(talent)
  await eventually(() => expect(chat.historyLoading.value).toBe(false))
  const written = [await peer.write('一'), await peer.write('二'), await peer.write('三')]
  chat.close()

  const reading = open(talent)
  await eventually(() => expect(reading.historyLoading.value).toBe(false))
  for (const { message } of written) await peer.recall(message)
  const afterwards = open(talent)
  for (const { hasMore, loadMoreHistory } of [reading, afterwards]) {
    await eventually(async () => {
      await loadMoreHistory()
      expect(hasMore.value).toBe(false)
    })
  }
  const left = reading.shown().filter((text) => !text.endsWith('(revoked)'))
  expect(left).toEqual(afterwards.shown())
})

test.each([
  ['an answer that holds it', {}, 15],
  ['an older answer', { code: 0, data: { total: 0, list: [] } }, 2],
])('what is written while the history loads shows once, after %s', async (_, answer, length) => {
  const peer = await openPeer()
  platform.control.break({ path: '/chat/privateMsgList', held: true, ...answer })
  const chat = open(talent)
  await peer.write('在吗')
  await useConversationSending(talent).send({ text: '在' })
  platform.control.mend()
  await eventually(() => expect(chat.historyLoading.value).toBe(false))
  await eventually(() => expect(chat.shown().slice(-2)).toEqual(['在吗', '在']))
  expect(chat.shown()).toHaveLength(length)
})

test('a first page that failed can be asked for again', async () => {
  platform.control.break({ path: '/chat/privateMsgList', times: 1, code: 500 })
  const chat = open(talent)
  await eventually(() => expect(chat.historyLoading.value).toBe(false))
  expect(chat.failed.value).toBe(true)
  await chat.loadMoreHistory()
  expect(chat.shown()).toHaveLength(15)
  expect(chat.failed.value).toBe(false)
})

test('what was seen last stays while the history can’t be read, and the rest comes by itself', async () => {
  const before = open(talent)
  await eventually(() => expect(before.shown()).toHaveLength(15))
  before.close()
  platform.control.break({ path: '/chat/privateMsgList', times: 1, status: 502 })
  const lastSeen = before.feedItems.value.slice(-3)
  const again = open(talent, lastSeen)
  await eventually(() => expect(again.failed.value).toBe(true))
  // Of a new list the screen would ask for more at once, and so on.
  expect(again.feedItems.value).toBe(lastSeen)
  await eventually(() => expect(again.shown()).toEqual(before.shown()))
})

test('a message of a reopened chat is recalled for both, however many follow it', async () => {
  const peer = await openPeer()
  const first = open(talent)
  await useConversationSending(talent).send({ text: '写错了' })
  await eventually(() => expect(first.shown()).toContain('写错了'))
  first.close()
  for (let count = 0; count < 60; count++)
    platform.control.post({ uid: people.customer, from: talent.conversationId, text: '？' })

  const chat = open(talent)
  await eventually(() => expect(chat.historyLoading.value).toBe(false))
  while (!chat.shown().includes('写错了')) await chat.loadMoreHistory()
  const own = chat.feedItems.value[chat.shown().indexOf('写错了')]
  if (own?.type === 'message') await chat.recall(own.message)
  expect(chat.shown()).toContain('写错了 (revoked)')
  await eventually(() => expect(peer.revoked()).toEqual(['写错了']))
})

test('what the peer recalls is gone from the history too', async () => {
  const peer = await openPeer()
  const { message } = await peer.write('发错人了')
  const chat = open(talent)
  await eventually(() => expect(chat.shown().at(-1)).toBe('发错人了'))
  await peer.recall(message)
  await eventually(() => expect(chat.shown().at(-1)).toBe('发错人了 (revoked)'))
})

test.each([talent, group])(
  'what was written in $conversationId while the user was away leaves no hole',
  async ({ conversationType, conversationId }) => {
    const chat = open({ conversationType, conversationId })
    await eventually(() => expect(chat.shown()).toHaveLength(15))
    const before = chat.shown().at(-1)
    await ensureImLogout()
    const target = conversationType === 'C2C' ? { uid: people.customer } : { group: conversationId }
    const missed = Array.from({ length: 20 }, (_, place) => `第${place}句`)
    for (const text of missed)
      platform.control.post({ ...target, from: talent.conversationId, text })
    await ensureImLogin()
    await eventually(() => expect(chat.shown().at(-1)).toBe('第19句'))
    await eventually(async () => {
      await chat.loadMoreHistory()
      expect(chat.shown().slice(-21)).toEqual([before, ...missed])
    })
  },
)

test.each([talent, group])(
  'what is taken back in $conversationId while the line is down is readable no more',
  async (conversation) => {
    const peer = await openPeer()
    const chat = open(conversation)
    await eventually(() => expect(chat.historyLoading.value).toBe(false))
    const write = conversation === group ? peer.say : peer.write
    const { message } = await write('密码是 1234')
    await write('收到了吗')
    await eventually(() => expect(chat.shown().at(-1)).toBe('收到了吗'))
    platform.control.setMessagingManners({ tellsMissed: false })
    platform.control.disconnect({ uid: people.customer, lasting: true })
    await peer.recall(message, conversation)
    platform.control.reconnect({ uid: people.customer })
    await eventually(() => expect(chat.shown()).not.toContain('密码是 1234'))
    expect(chat.shown().at(-1)).toBe('收到了吗')
  },
)

test('a line that is back asks for what was missed, and no late answer takes anything away', async () => {
  const chat = open(talent)
  await eventually(() => expect(chat.shown()).toHaveLength(15))
  const path = '/chat/privateMsgList'
  const late = { path, times: 1, code: 0, data: { total: 0, list: [] } }
  platform.control.break(late)
  platform.control.disconnect({ uid: people.customer })
  await eventually(() => expect(late.times).toBe(0))
  await chat.loadMoreHistory()
  expect(chat.shown()).toHaveLength(30)
})

test('a message that the user deletes stays away', async () => {
  const first = open(group)
  await eventually(() => expect(first.shown()).toHaveLength(15))
  const last = first.feedItems.value.at(-1)
  if (last?.type === 'message') await first.deleteMessage(last.message)
  expect(first.shown()).toHaveLength(14)
  first.close()
  const again = open(group)
  await eventually(() => expect(again.shown()).toHaveLength(15))
  expect(again.shown().at(-1)).toBe(first.shown().at(-1))
})

test('what the user deletes while a page is on its way doesn’t come back with it', async () => {
  const peer = await openPeer()
  await peer.write('密码是 1234')
  const chat = open(talent)
  await eventually(() => expect(chat.shown().at(-1)).toBe('密码是 1234'))
  const path = '/chat/privateMsgList'
  const query = `target_uid=${people.talent}&page=1&size=30`
  const data = await callAs(platform, people.customer, `${path}?${query}`)
  platform.control.break({ path, held: true, code: 0, data })
  const more = chat.loadMoreHistory()
  const last = chat.feedItems.value.at(-1)
  if (last?.type === 'message') await chat.deleteMessage(last.message)
  platform.control.mend()
  await more
  expect(chat.shown().length).toBeGreaterThan(15)
  expect(chat.shown()).not.toContain('密码是 1234')
})

test('a group hears only its own, and a mention sounds once', async () => {
  const peer = await openPeer()
  const chat = open(group)
  await eventually(() => expect(chat.historyLoading.value).toBe(false))
  await peer.write('私聊')
  await peer.say('@林间小鹿 快来', { atUserList: [self] })
  await eventually(() => expect(chat.shown().at(-1)).toBe('@林间小鹿 快来'))
  expect(chat.shown()).not.toContain('私聊')
  expect(playMessageSound).toHaveBeenCalledOnce()
})

test('what failed is sent again without what has arrived', async () => {
  const peer = await openPeer()
  const chat = open(talent)
  const { send } = useConversationSending(talent)
  const quote = { id: '1', uid: 't_10002', user: '星野辰', text: '发图', type: 'text' } as const
  const message = { text: '看', images: [picture('a.png'), picture('b.png')], quote }

  const { clients } = platform.world
  const push = clients.push.bind(clients)
  vi.spyOn(clients, 'push').mockImplementationOnce((...firstImage) => {
    push(...firstImage)
    platform.control.failNextMessage({ message: 'refused', code: 80004 })
  })
  await expect(send(message)).rejects.toThrow('图片内容未通过安全审核')
  expect(showToast).toHaveBeenCalledWith('图片内容未通过安全审核，请更换后重试', 'error')
  await send(message)
  await eventually(() => expect(peer.heard()).toEqual(['file', 'file', '看']))
  await eventually(() =>
    expect(chat.shown().slice(-3)).toEqual(['发图 > image', '发图 > image', '看']),
  )
})
