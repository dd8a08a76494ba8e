import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, watch } from 'vue'
import { openPlatform } from '@/client/core/api/testing/localPlatform'
import { setAuthToken } from '@/client/core/http/request'
import { useImStore } from '@/client/core/im/store'
import type { ImSentMessage, NormalizedImMessage } from '@/client/core/im/vocabulary'
import { delay } from '@/shared/utils/delay'
import { eventually } from '@/standins/eventually'
import { callAs } from '@/standins/platform/callAs'
import { officialEmojiConfigStore } from '../emoji/officialEmoji'
import { openImClient, openImPage } from '../host/testing/openImHost'
import type { FeedItem, RoomFeed, RoomMemberView } from '../model/chatTypes'
import { buildVoiceRoomClearMsg, buildVoiceRoomDeleteMsg } from '../signals/roomCommands'
import { findRow } from './roomHistory'
import { useRoomFeed } from './useRoomFeed'

const playMessageSound = vi.hoisted(() => vi.fn())
vi.mock('@/client/core/sound/useSounds', () => ({ useSounds: () => ({ playMessageSound }) }))

const platform = await openPlatform()
const group = 'room-103'
const room = { roomId: 103, imGroupId: ` ${group} `, welcomeText: '欢迎' }
const quietRoom = { ...room, welcomeText: '' }
const member = (uid: number, name: string, roleLevel = 3): RoomMemberView => ({
  id: `${uid}`,
  uid,
  name,
  role: '',
  roleLevel,
  avatar: '',
  presence: 'online',
})
const memberList = {
  members: () => [member(10001, '林间小鹿'), member(10002, '星野辰'), member(10005, '会长', 1)],
  reload: async () => {},
}

vi.stubGlobal('location', new URL(platform.url))
setActivePinia(createPinia())
openImPage()

beforeEach(() => {
  platform.control.reset()
  setAuthToken(platform.control.signIn({ uid: 10001 }).token)
  playMessageSound.mockClear()
})

/** The user's page in the room, with its own messaging client. */
function makeFeed(): RoomFeed {
  return useRoomFeed({ selfMember: () => member(10001, '林间小鹿'), memberList })
}

async function openPeer(uid: number) {
  const peer = await openImClient(platform, uid)
  await peer.ask('joinPublicGroup', { groupID: group })
  const told = (type: string) => peer.told<NormalizedImMessage[]>(type).flat()
  return {
    say: (text: string, more: object = {}) =>
      peer.ask<ImSentMessage>('sendGroupTextAt', { groupID: group, text, ...more }),
    recall: ({ message: { ID: messageID } }: ImSentMessage) =>
      peer.ask('revokeMessage', {
        conversationId: group,
        conversationType: 'GROUP',
        messageID,
      }),
    signal: (data: string) => peer.ask('sendGroupCustom', { groupID: group, data }),
    heard: () => told('messageReceived').filter(({ from }) => from === 't_10001'),
    revoked: () => told('messageRevoked').map(({ payload }) => payload?.text),
  }
}

const shownIn = ({ feed }: RoomFeed) => feed.value.map(textOf)
function textOf(item: FeedItem): string {
  if (item.type === 'notice') return item.text
  if (item.type === 'gift') return item.gift.gift.name
  const { content, revoked } = item.message
  const text = content.type === 'text' ? content.text : content.type
  return `${text}${revoked ? ' (revoked)' : ''}${item.optimistic ? '…' : ''}`
}

const picture = (name: string) => new File(['x'], name, { type: 'image/png' })

test('history comes first, and what arrives meanwhile stays', async () => {
  const talent = await openPeer(10002)
  await talent.say('早')
  const feed = makeFeed()
  platform.control.break({ path: '/chat/roomMsgList', held: true })
  const ready = feed.setup(room)
  await eventually(() => expect(feed.imReady.value).toBe(true))
  // Who joins after the user isn't welcomed on their screen.
  await openPeer(10005)
  await talent.say('刚到')
  await eventually(() => expect(shownIn(feed)).toEqual(['欢迎', '刚到']))
  platform.control.mend()
  await ready
  expect(shownIn(feed)).toEqual(['早', '欢迎', '刚到'])

  const stale = { total: 0, list: [] }
  platform.control.break({ path: '/chat/roomMsgList', held: true, code: 0, data: stale })
  const again = makeFeed()
  const readyAgain = again.setup(room)
  await eventually(() => expect(again.imReady.value).toBe(true))
  await talent.say('还在吗')
  platform.control.mend()
  await readyAgain
  await eventually(() => expect(shownIn(again)).toContain('还在吗'))
})

test('messages that can’t be read keep people out of a room, and put nobody out of it', async () => {
  platform.control.break({ path: '/chat/roomMsgList', times: 2, status: 500 })
  await expect(makeFeed().setup(quietRoom)).rejects.toThrow()
  await makeFeed().setup({ ...quietRoom, isHeld: true })
})

test('own messages show at once, go out in order and stay single', async () => {
  const talent = await openPeer(10002)
  const feed = makeFeed()
  await feed.setup(quietRoom)
  const quote = { id: '1', uid: 't_10002', user: '星野辰', text: '发图', type: 'text' } as const
  const images = [picture('a.png'), picture('b.png')]
  // After a pause, what arrives is shown at once.
  await delay(250)
  const counts: number[] = []
  watch(feed.feed, ({ length }) => counts.push(length), { flush: 'sync' })
  const sent = feed.send({ text: ' 看 ', images, atUserIds: ['10002'], quote })
  expect(shownIn(feed)).toEqual(['image…', 'image…', '看…'])
  expect(await sent).toBe(true)
  expect(await Promise.all([feed.send({ text: '看' }), feed.send({ text: '看' })])).toEqual([
    true,
    true,
  ])
  expect(await feed.sendSticker('dice')).toBe(true)
  await officialEmojiConfigStore.ensureLoaded()
  expect(await feed.sendOfficialEmoji('@custom_newyear.svg')).toBe(true)
  expect(await feed.sendOfficialEmoji('unknown.svg')).toBe(false)

  const all = ['image', 'image', '看', '看', '看', 'sticker', 'official-emoji']
  expect(shownIn(feed)).toEqual(all)
  // Not even for a moment was there a second copy.
  expect(counts).toEqual(counts.toSorted((one, other) => one - other))
  await eventually(() => expect(talent.heard()).toHaveLength(all.length))
  const heard = talent.heard()
  expect(heard.map(({ payload }) => payload?.text ?? payload?.index ?? 'image')).toEqual([
    'image',
    'image',
    '看',
    '看',
    '看',
    1,
    2,
  ])
  expect(heard.map(({ cloudCustomData }) => cloudCustomData?.includes('发图'))).toEqual([
    true,
    false,
    false,
    false,
    false,
    false,
    false,
  ])
  await talent.say('好')
  await eventually(() => expect(shownIn(feed)).toEqual([...all, '好']))
})

test('what was sent in a room arrives after it is left, and only then its group is quit', async () => {
  const talent = await openPeer(10002)
  const feed = makeFeed()
  await feed.setup(quietRoom)
  const sent = [{ text: '一' }, { text: '二' }, { images: [picture('a.png')] }].map(feed.send)
  await feed.teardown()
  expect(feed.feed.value).toEqual([])
  expect(await Promise.all(sent)).toEqual([true, true, true])
  await eventually(() => expect(platform.world.groups.get(group)?.members).not.toContain(10001))
  const heard = talent.heard().map(({ payload }) => payload?.text ?? 'image')
  expect(heard.toSorted()).toEqual(['image', '一', '二'])
})

test('who has dropped out of the group joins again, and nothing is sent twice', async () => {
  const talent = await openPeer(10002)
  const feed = makeFeed()
  await feed.setup(room)
  const { clients, groups } = platform.world
  const members = groups.get(group)?.members
  const push = clients.push.bind(clients)
  vi.spyOn(clients, 'push').mockImplementationOnce((...firstImage) => {
    push(...firstImage)
    members?.delete(10001)
  })
  const images = [picture('a.png'), picture('b.png')]
  expect(await feed.send({ text: '看', images })).toBe(true)
  await eventually(() => expect(talent.heard()).toHaveLength(3))
  expect(shownIn(feed).filter((text) => text !== '欢迎')).toEqual(['image', 'image', '看'])
  expect(members).toContain(10001)
})

test('a group that could not be joined again is tried once more with the next message', async () => {
  const feed = makeFeed()
  await feed.setup(quietRoom)
  const joined = platform.world.groups.get(group)
  joined?.members.delete(10001)
  Object.assign(joined ?? {}, { open: false })
  await expect(feed.send({ text: '早' })).rejects.toThrow()
  Object.assign(joined ?? {}, { open: true })
  expect(await feed.send({ text: '早' })).toBe(true)
})

test('what is refused goes, what has arrived stays', async () => {
  const feed = makeFeed()
  expect(await feed.send({ text: '早' })).toBe(false)
  await feed.setup(quietRoom)
  await feed.send({ text: '早' })
  platform.control.failNextMessage({ message: 'refused', code: 80001 })
  await expect(feed.send({ text: '脏话' })).rejects.toThrow('消息内容未通过安全审核')
  expect(shownIn(feed)).toEqual(['早'])
})

test('only staff clear the screen and delete messages for everybody', async () => {
  const [talent, owner] = [await openPeer(10002), await openPeer(10005)]
  const feed = makeFeed()
  await feed.setup(quietRoom)
  await talent.say('一')
  await talent.say('二')
  await eventually(() => expect(shownIn(feed)).toEqual(['一', '二']))
  const [first] = feed.feed.value
  const im_msg_seq = first?.type === 'message' ? first.message.imMsgSeq : undefined

  await talent.signal(buildVoiceRoomClearMsg(103))
  await owner.signal(buildVoiceRoomClearMsg(104))
  await owner.signal(buildVoiceRoomDeleteMsg({ room_id: 103, im_msg_seq }))
  await eventually(() => expect(shownIn(feed)).toEqual(['二']))
  await owner.signal(buildVoiceRoomClearMsg(103))
  await talent.say('三')
  await eventually(() => expect(shownIn(feed)).toEqual(['管理员执行了消息清屏', '三']))
})

const readings = () => platform.control.received({ path: '/chat/roomMsgList' }).length

test('what staff delete is gone for whoever enters again, however many signals followed it', async () => {
  const talent = await openPeer(10002)
  const feed = makeFeed()
  await feed.setup(quietRoom)
  await talent.say('加我微信')
  await talent.say('早')
  await eventually(() => expect(shownIn(feed)).toEqual(['加我微信', '早']))
  for (let count = 0; count < 400; count++)
    platform.control.post({ group, signal: { type: 'voice_seat_audio' } })
  const [spam, greeting] = feed.feed.value
  if (spam?.type === 'message') await feed.deleteMessage(spam.message)
  // An open room reads for itself, too.
  await feed.teardown()
  const before = readings()
  const sequence = greeting?.type === 'message' ? greeting.message.imMsgSeq : undefined
  expect(await findRow(quietRoom.roomId, sequence)).toBeDefined()
  expect(readings() - before).toBeLessThan(4)
  await feed.setup(quietRoom)
  // The pages between hold nothing to show.
  for (let count = 0; count < 2; count++) await feed.loadMore()
  expect(shownIn(feed)).toEqual(['早'])
})

test('what staff deleted while the line was down is gone, however old it was', async () => {
  const [talent, owner] = [await openPeer(10002), await openPeer(10005)]
  for (const text of ['加我微信', '别加他', '早']) await talent.say(text)
  for (const message of platform.world.messages.get(`GROUP${group}`) ?? []) message.time -= 3600
  for (let count = 0; count < 60; count++) await talent.say(`${count}`)
  const feed = makeFeed()
  await feed.setup(quietRoom)
  await feed.loadMore()
  const sequenceOf = (text: string) => {
    const item = feed.feed.value.find((one) => textOf(one) === text)
    return item?.type === 'message' ? item.message.imMsgSeq : undefined
  }
  const deletion = (text: string) =>
    buildVoiceRoomDeleteMsg({ room_id: 103, im_msg_seq: sequenceOf(text) })
  const deletions = [deletion('加我微信'), deletion('早')] as const
  platform.control.setMessagingManners({ tellsMissed: false })
  platform.control.disconnect({ uid: 10001, lasting: true })
  await owner.signal(deletions[0])
  // Only staff may do it.
  await talent.signal(deletions[1])
  platform.control.reconnect({ uid: 10001 })
  await eventually(() => expect(shownIn(feed).slice(0, 3)).toEqual(['别加他', '早', '0']))
})

test('what is taken back while the history is on its way isn’t readable once it is there', async () => {
  const talent = await openPeer(10002)
  const sent = await talent.say('密码是 1234')
  await talent.say('早')
  const path = '/chat/roomMsgList'
  const data = await callAs(platform, 10001, `${path}?room_id=103&page=1&size=50`)
  platform.control.break({ path, held: true, code: 0, data })
  const feed = makeFeed()
  const ready = feed.setup(quietRoom)
  await eventually(() => expect(feed.imReady.value).toBe(true))
  await talent.recall(sent)
  await delay(100)
  platform.control.mend()
  await ready
  expect(shownIn(feed)).toEqual(['密码是 1234 (revoked)', '早'])
})

test('what staff cleared stays away from whoever comes later, or was away', async () => {
  const [talent, owner] = [await openPeer(10002), await openPeer(10005)]
  const feed = makeFeed()
  await feed.setup(quietRoom)
  await talent.say('加我微信')
  await eventually(() => expect(shownIn(feed)).toEqual(['加我微信']))
  platform.control.setMessagingManners({ tellsMissed: false })
  platform.control.disconnect({ uid: 10001, lasting: true })
  await owner.signal(buildVoiceRoomClearMsg(103))
  await talent.say('三')
  // Only staff may do it.
  await talent.signal(buildVoiceRoomClearMsg(103))
  platform.control.reconnect({ uid: 10001 })
  await eventually(() => expect(shownIn(feed)).toEqual(['三']))
  await feed.teardown()
  await eventually(() => feed.setup(quietRoom))
  expect(shownIn(feed)).toEqual(['三'])
})

test('what the user cleared stays away from them too, also when nothing was left to clear', async () => {
  const talent = await openPeer(10002)
  const feed = makeFeed()
  await feed.setup(quietRoom)
  await talent.say('加我微信')
  await eventually(() => expect(shownIn(feed)).toEqual(['加我微信']))
  await feed.clearRoomMessages()
  await feed.clearRoomMessages()
  platform.control.disconnect({ uid: 10001, lasting: true })
  await talent.say('三')
  platform.control.reconnect({ uid: 10001 })
  await eventually(() => feed.send({ text: '四' }))
  await eventually(() => expect(shownIn(feed)).toContain('三'))
  await feed.loadMore()
  expect(shownIn(feed)).not.toContain('加我微信')
})

test('what the room was told long ago, or while it floated and the line was down, is told again', async () => {
  const signal = (event: string) =>
    platform.control.post({ group, signal: { type: 'voice_room_update', event } })
  const told = new Set<string>()
  const screen = effectScope()
  const feed = screen.run(() =>
    useRoomFeed({
      selfMember: () => member(10001, '林间小鹿'),
      onEarlierSignals: (signals) => {
        for (const { event } of signals) told.add(event)
      },
    }),
  ) as RoomFeed
  signal('long ago')
  for (let count = 0; count < 120; count++) platform.control.post({ group, text: `${count}` })
  await feed.setup(quietRoom)
  await eventually(() => expect(told).toContain('long ago'))
  screen.stop()
  platform.control.setMessagingManners({ tellsMissed: false })
  platform.control.disconnect({ uid: 10001, lasting: true })
  signal('missed')
  for (let count = 0; count < 60; count++) platform.control.post({ group, text: `${count}` })
  platform.control.reconnect({ uid: 10001 })
  await eventually(() => feed.send({ text: '回来啦' }))
  await eventually(() => expect(told).toContain('missed'))
})

test('what was written while the line was down is found, below the signals of a busy room too', async () => {
  const talent = await openPeer(10002)
  const feed = makeFeed()
  await feed.setup(quietRoom)
  await talent.say('一')
  await eventually(() => expect(shownIn(feed)).toEqual(['一']))
  platform.control.setMessagingManners({ tellsMissed: false })
  platform.control.disconnect({ uid: 10001, lasting: true })
  await talent.say('二')
  for (let count = 0; count < 60; count++)
    platform.control.post({ group, signal: { type: 'voice_seat_audio' } })
  platform.control.reconnect({ uid: 10001 })
  await eventually(() => feed.send({ text: '三' }))
  await eventually(() => expect(shownIn(feed)).toEqual(['一', '二', '三']))
})

test('a mention sounds, an own message never does', async () => {
  const talent = await openPeer(10002)
  const feed = makeFeed()
  await feed.setup(room)
  await feed.send({ text: '@所有人', atUserIds: ['@TIM#SYSTEM'] })
  await talent.say('@星野辰', { atUserList: ['t_10002'] })
  await talent.say('@林间小鹿', { atUserList: ['dev_t_10001'] })
  await eventually(() => expect(shownIn(feed)).toContain('@林间小鹿'))
  expect(playMessageSound).toHaveBeenCalledOnce()
})

test('messages are recalled for everybody, live ones and those of the history', async () => {
  const talent = await openPeer(10002)
  const feed = makeFeed()
  await feed.setup(quietRoom)
  await feed.send({ text: '写错了' })
  await feed.send({ text: '又错了' })
  const recall = async (index: number) => {
    const item = feed.feed.value[index]
    if (item?.type === 'message') await feed.recall(item.message)
  }
  await recall(1)
  expect(shownIn(feed)).toEqual(['写错了', '又错了 (revoked)'])
  await feed.teardown()
  await feed.setup(quietRoom)
  expect(shownIn(feed)).toEqual(['写错了'])
  await recall(0)
  expect(shownIn(feed)).toEqual(['写错了 (revoked)'])
  await eventually(() => expect(talent.revoked()).toEqual(['又错了', '写错了']))
})

test('a room that floated is taken over by the screen that shows it again', async () => {
  const talent = await openPeer(10002)
  const floated = makeFeed()
  await floated.setup(quietRoom)
  const returned = useRoomFeed({ selfMember: () => member(10001, '林间小鹿') })
  await returned.setup(quietRoom)
  await talent.say('回来啦')
  await eventually(() => expect(shownIn(returned)).toEqual(['回来啦']))
  expect(floated.feed.value).toEqual([])
  await floated.teardown()
  expect(platform.world.groups.get(group)?.members).toContain(10001)
  await returned.teardown()
  expect(platform.world.groups.get(group)?.members).not.toContain(10001)
})

test('who leaves a room while its group is being joined is out of the group too', async () => {
  useImStore().setCredential(null)
  platform.control.break({ path: '/chat/userSig', times: 1, delay: 100 })
  const feed = makeFeed()
  const ready = feed.setup(quietRoom)
  await feed.teardown()
  await ready
  expect(platform.world.groups.get(group)?.members).not.toContain(10001)
})
