/*
 * Runs IM hosts against a local platform and checks what they answer and what they tell. A client
 * here is a host with a bridge of its own: `ask` sends a request through it and yields the result
 * or throws the error text, while `told` gives the data of each event of a type since that host
 * was opened. `platform.control` plays the other side by posting messages, kicking users, cutting
 * lines and causing failures. The platform is shared by the whole file, so it is reset before each
 * test. What has to travel between clients comes later than the answer, hence the polling with
 * `eventually`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openPlatform } from '@/client/core/api/testing/localPlatform'
import type {
  ConversationSummary,
  ImMessageListPage,
  ImSentMessage,
  NormalizedImMessage,
} from '@/client/core/im/vocabulary'
import { eventually } from '@/standins/eventually'
import { issueUserSig } from '@/standins/platform/credentials'
import { imLoginOf, openImClient, openImHost } from './testing/openImHost'

const platform = await openPlatform()
beforeEach(() => platform.control.reset())

const loginOf = (uid: number) => imLoginOf(platform, uid)
const logIn = (uid: number) => openImClient(platform, uid)

/**
 * Gives the whole history in order, so `at(-1)` is the present state and a slice from an earlier
 * length is what has been told since.
 */
const statesOf = (host: ReturnType<typeof openImHost>) =>
  host.told<{ status: string }>('connection').map(({ status }) => status)

/**
 * Undefined means that the conversation isn't listed, which is not the same as 0, a listed one
 * with nothing unread.
 */
const unreadOf = async (host: ReturnType<typeof openImHost>, id: string) => {
  const { list } = await host.ask<{ list: ConversationSummary[] }>('getConversationList')
  return list.find(({ conversationId }) => conversationId === id)?.unreadCount
}

test('a private message reaches the other client, is counted, read and recalled', async () => {
  // The awaits in the array run one after the other, so the customer is logged in before the
  // talent starts.
  const [customer, talent] = [await logIn(10001), await logIn(10002)]
  // The talent may have unread messages already, so the test compares with this count instead of
  // expecting 1.
  const before = (await unreadOf(talent, 't_10001')) ?? 0

  const { message } = await customer.ask<ImSentMessage>('sendC2cText', {
    userID: 't_10002',
    text: ' 在吗 ',
  })
  // The blanks around the text are gone in the message that was sent.
  expect(message).toMatchObject({ isSelf: true, payload: { text: '在吗' } })
  // Checked without waiting: the sender is told of his own message by the time he has his answer.
  // The outer array holds the events, the inner one the messages of one event.
  expect(customer.told('messageReceived')).toEqual([[message]])
  // An empty list is truthy, so the length is tested to keep the wait going until a first batch
  // has come.
  const [[received]] = await vi.waitUntil(() => {
    const batches = talent.told<NormalizedImMessage[]>('messageReceived')
    return batches.length > 0 && (batches as [[NormalizedImMessage]])
  })
  // Both sides know the message by the same ID, but each names the conversation after the other
  // party.
  expect(received).toMatchObject({ ID: message.ID, isSelf: false, conversationID: 'C2Ct_10001' })

  expect(await unreadOf(talent, 't_10001')).toBe(before + 1)
  await talent.ask('setMessageRead', { conversationKey: 'C2Ct_10001' })
  expect(await unreadOf(talent, 't_10001')).toBe(0)

  const ref = { messageID: message.ID, conversationType: 'C2C', conversationId: 't_10002' }
  await customer.ask('revokeMessage', ref)
  await eventually(() =>
    expect(talent.told('messageRevoked')).toMatchObject([[{ ID: message.ID, isRevoked: true }]]),
  )
})

// The second login is a new host that has never seen the message, so it can't take it from its own
// memory.
test('a message from before this session can still be recalled while it is new', async () => {
  const first = await logIn(10001)
  const { message } = await first.ask<ImSentMessage>('sendC2cText', {
    userID: 't_10002',
    text: '写错了',
  })
  // Sixty newer messages from the other side push the sent one down in the history.
  for (let count = 0; count < 60; count++) {
    platform.control.post({ uid: 10001, from: 't_10002', text: '嗯' })
  }
  const again = await logIn(10001)
  const ref = { messageID: message.ID, conversationType: 'C2C', conversationId: 't_10002' }
  await again.ask('revokeMessage', ref)
  // An ID that can't be found is refused with a text that covers both a missing message and one
  // too old to recall.
  await expect(again.ask('revokeMessage', { ...ref, messageID: 'long ago' })).rejects.toThrow(
    '消息不存在或已超出可撤回窗口',
  )
})

test('a file arrives with its address and length', async () => {
  const [customer, talent] = [await logIn(10001), await logIn(10002)]
  const file = { name: 'a.mp3', type: 'audio/mp3', bytes: new Uint8Array([1, 2, 3]) }
  // The duration goes in as milliseconds and arrives as whole seconds: 2400 becomes 2. The size of
  // 3 is the number of bytes in the file.
  await customer.ask('sendC2cAudio', { userID: 't_10002', file, duration: 2400 })
  await eventually(() =>
    expect(talent.told('messageReceived')).toMatchObject([
      [{ payload: { second: 2, size: 3, url: expect.stringContaining('/storage/') } }],
    ]),
  )
})

test('a room is joined, heard and left, and never listed', async () => {
  const [customer, talent] = [await logIn(10001), await logIn(10002)]
  const room = { groupID: 'room-101' }
  await expect(customer.ask('sendGroupText', { ...room, text: 'hi' })).rejects.toThrow(
    'only group member',
  )
  // Joining twice is no failure; only `alreadyJoined` tells the two cases apart.
  expect(await customer.ask('joinPublicGroup', room)).toEqual({ ok: true, alreadyJoined: false })
  expect(await customer.ask('joinPublicGroup', room)).toEqual({ ok: true, alreadyJoined: true })
  const [groups] = customer.told<{ groupIDs: string[] }>('groupListUpdated')
  expect(groups?.groupIDs).toContain('room-101')
  await talent.ask('joinPublicGroup', room)
  // An array must match in length too, so these two are the only members, in the order in which
  // they joined.
  expect(await talent.ask('getGroupMemberList', room)).toMatchObject({
    memberList: [{ userID: 't_10001', nick: '林间小鹿' }, { userID: 't_10002' }],
  })

  // Takes the custom signals out of all batches, so other kinds of messages in the room don't
  // disturb the counts.
  const signalsTo = (host: typeof customer) =>
    host
      .told<NormalizedImMessage[]>('messageReceived')
      .flat()
      .filter(({ type }) => type === 'TIMCustomElem')
  await talent.ask('sendGroupCustom', { ...room, data: '{"type":"voice_seat_audio"}' })
  await eventually(() => expect(signalsTo(customer)).toHaveLength(1))
  // Unlike the private text above, a signal isn't told to its own sender. The customer already has
  // it here, so it has been delivered.
  expect(signalsTo(talent)).toEqual([])
  expect(await unreadOf(customer, 'room-101')).toBeUndefined()

  expect(await customer.ask('quitGroup', room)).toEqual({ ok: true })
  // The talent's copy shows that the signal has gone out. Only then does the customer's count mean
  // something: it stays at 1, the signal from before he left.
  platform.control.post({ group: 'room-101', signal: { type: 'voice_room_update' } })
  await eventually(() => expect(signalsTo(talent)).toHaveLength(1))
  expect(signalsTo(customer)).toHaveLength(1)
})

test('conversations can be pinned, muted and deleted with their history', async () => {
  const customer = await logIn(10001)
  const conversationKey = 'C2Ct_10003'
  await customer.ask('pinConversation', { conversationKey, isPinned: true })
  await customer.ask('setMessageRemindType', { conversationKey, messageRemindType: 2 })
  const { list } = await customer.ask<{ list: ConversationSummary[] }>('getConversationList')
  // Pinning puts the conversation first in the list, and the remind type 2 shows as muted.
  expect(list[0]).toMatchObject({ conversationKey, isPinned: true, isMuted: true })

  await customer.ask('deleteConversation', { conversationKey })
  expect(await unreadOf(customer, 't_10003')).toBeUndefined()
  const query = { conversationType: 'C2C', conversationId: 't_10003' }
  // Asking for the messages of a deleted conversation is no error: it gives an empty page that is
  // already complete.
  const page = await customer.ask<ImMessageListPage>('getMessageList', query)
  expect(page).toEqual({ messageList: [], isCompleted: true, nextReqMessageID: '' })
})

// Each row holds the type of the kick, the data of the `kickedOut` event and the reason in the
// state. Without a type the reason falls back to 'kicked'.
test.each([
  ['frozen', { type: 'frozen' }, 'frozen'],
  [undefined, undefined, 'kicked'],
])('a kick of the type %o ends the login', async (type, data, reason) => {
  const customer = await logIn(10001)
  platform.control.kick({ uid: 10001, type })
  // In the second row this is `[undefined]`: one event without data, which differs from no event.
  await eventually(() => expect(customer.told('kickedOut')).toEqual([data]))
  expect(customer.told('connection').at(-1)).toEqual({ status: 'kicked', reason })
  await expect(customer.ask('getConversationList')).rejects.toThrow('IM 未登录')
  // The same host can log in again after a kick; it needn't be opened anew.
  await customer.ask('login', await loginOf(10001))
  expect(customer.told('connection').at(-1)).toEqual({ status: 'online' })
})

test('who is put out because his signature has ended is only offline', async () => {
  const host = openImHost()
  // An `expire_at` of 1 lies far in the past, so the host holds a login that counts as ended when
  // the kick comes.
  await host.ask('login', { ...(await loginOf(10001)), expire_at: 1 })
  platform.control.kick({ uid: 10001 })
  await eventually(() => expect(statesOf(host).at(-1)).toBe('offline'))
  expect(host.told('kickedOut')).toEqual([])
  await host.ask('login', await loginOf(10001))
  expect(statesOf(host).at(-1)).toBe('online')
})

test('a lost line is told and comes back by itself, with what was missed', async () => {
  const customer = await logIn(10001)
  platform.control.disconnect({ uid: 10001 })
  await eventually(() => expect(statesOf(customer).at(-1)).toBe('offline'))
  for (const text of ['在吗', '还在吗'])
    platform.control.post({ uid: 10001, from: 't_10002', text })
  // Both texts are expected in a single event and in the order in which they were posted, not in
  // an event for each.
  await eventually(() =>
    expect(customer.told('messageReceived')).toMatchObject([
      [{ payload: { text: '在吗' } }, { payload: { text: '还在吗' } }],
    ]),
  )
  expect(statesOf(customer).at(-1)).toBe('online')
})

test('a login made while the line is down says so', async () => {
  const customer = await logIn(10001)
  // A `lasting` cut holds until `reconnect` is called, so the line can't come back during the
  // login below.
  platform.control.disconnect({ uid: 10001, lasting: true })
  await eventually(() => expect(statesOf(customer).at(-1)).toBe('offline'))
  const before = statesOf(customer).length
  await customer.ask('login', await loginOf(10001))
  // The login is answered although the line is down. Only the states told since `before` count,
  // and the sole one is 'offline', with no 'online' that would be untrue.
  expect(statesOf(customer).slice(before)).toEqual(['offline'])
  platform.control.reconnect({ uid: 10001 })
  await eventually(() => expect(statesOf(customer).at(-1)).toBe('online'))
})

test('a login ends when the service takes calls', async () => {
  platform.control.setMessagingManners({ readyAfter: 300 })
  const customer = await logIn(10001)
  expect(statesOf(customer)[0]).toBe('connecting')
  // Sent right after the login without any wait, so it passes only if the login was not answered
  // before the service was ready.
  expect(await customer.ask('joinGroup', { groupID: 'room-101' })).toMatchObject({ ok: true })
})

test('every request is answered once, by its result or by the text of its failure', async () => {
  const host = openImHost()
  // Nobody is logged in yet; leaving a room and logging out succeed all the same.
  expect(await host.ask('quitGroup', { groupID: 'room-101' })).toEqual({ ok: true })
  expect(await host.ask('logout')).toEqual({ ok: true })
  await expect(host.ask('setSelfStatus')).rejects.toThrow('未知 IM action: setSelfStatus')
  // Plain objects inherit a `constructor`, so looking up an action by name must not take it for a
  // handler.
  await expect(host.ask('constructor')).rejects.toThrow('未知 IM action: constructor')
  // A missing `userID` is named even without a login, so the payload is checked first. The image
  // below is refused for its type in the same way.
  await expect(host.ask('sendC2cText', { text: 'hi' })).rejects.toThrow('userID')
  await expect(host.ask('sendC2cText', { userID: 't_1', text: 'hi' })).rejects.toThrow('IM 未登录')

  const badFile = { name: 'a', type: 'text/plain', bytes: new Uint8Array() }
  await expect(host.ask('sendC2cImage', { userID: 't_1', file: badFile })).rejects.toThrow(
    '只能发送图片文件',
  )
  await expect(
    host.ask('login', { ...(await loginOf(10001)), user_sig: 'forged' }),
  ).rejects.toThrow('signature')

  await host.ask('login', await loginOf(10001))
  await expect(host.ask('sendC2cText', { userID: 't_10002', text: ' ' })).rejects.toThrow(
    '消息不能为空',
  )
  // An empty error text would read as success on the other side, so a fixed text takes its place.
  platform.control.failNextMessage({ message: '' })
  await expect(host.ask('getConversationList')).rejects.toThrow('IM 请求失败')
  platform.control.failNextMessage({ message: 'refused', code: 80004 })
  await expect(host.ask('getConversationList')).rejects.toThrow('refused (code: 80004)')
  // Twelve requests were made above, with IDs counted from 1. Whoever adds or removes an `ask` in
  // this test must change the length.
  const ids = Array.from({ length: 12 }, (_, index) => `${index + 1}`)
  expect(ids.map((id) => host.answersTo(id).length)).toEqual(ids.map(() => 1))
})

test('the SDK gets a new signature before the old one ends', async () => {
  const host = openImHost()
  const login = await loginOf(10001)
  // The first login has a short-lived signature. The second, on the same host, brings one that
  // lasts longer.
  await host.ask('login', { ...login, ...issueUserSig(login.user_id, 2) })
  await host.ask('login', login)
  // Waits until the first signature has run out, so that coming online again below depends on the
  // newer one.
  await new Promise((resolve) => setTimeout(resolve, 2100))

  platform.control.disconnect({ uid: 10001 })
  await eventually(() => expect(statesOf(host).at(-1)).toBe('offline'))
  await eventually(() => expect(statesOf(host).at(-1)).toBe('online'))
})

test('two windows that log in together make one login', async () => {
  const host = openImHost()
  // The array is built from left to right: the first login is already under way while the
  // credential for the second is fetched.
  await Promise.all([
    host.ask('login', await loginOf(10001)),
    host.ask('login', await loginOf(10001)),
  ])
  expect(statesOf(host).filter((status) => status === 'connecting')).toHaveLength(1)
})
