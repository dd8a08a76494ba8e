// @vitest-environment happy-dom
import { setTimeout as delay } from 'node:timers/promises'
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { useImStore } from '@/client/core/im/store'
import { ImEventType } from '@/client/core/im/vocabulary'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomFeed, RoomFeedSetup } from '@/client/im/model/chatTypes'
import { useRoomFeed } from '@/client/im/room/useRoomFeed'
import { awaitingChannel } from '@/client/voice/handoff/followMove'
import { useVoiceLeaveConfirm } from '@/client/voice/handoff/useVoiceLeaveConfirm'
import {
  getCurrentVoiceRoomSession,
  setCurrentVoiceRoomSession,
} from '@/client/voice/session/state'
import { leaveVoiceRoom } from '@/client/voice/session/voiceRoomSession'
import { idleTrtcState } from '@/shared/trtc/idleState'
import { eventually } from '@/standins/eventually'
import { type ClubChannelState, useClubChannelState } from './useClubChannelState'

vi.mock('@/client/core/http/toast')
vi.mock('@/client/core/http/untilServerAnswers')
vi.mock('@/client/im/room/useRoomFeed')
vi.mock('@/client/core/im/client', async (original) => ({
  ...(await original<object>()),
  getImUserId: () => `t_${people.customer}`,
}))

const platform = await openPlatform()
const { as } = checkCalls(platform)
const [textRoom, free, otherFree, locked, hosted] = [102, 103, 104, 106, 108]
const hallOfOther = 201

const kick = { uid: people.customer, reason: 'kick', is_kick: 1 }

/** How the room's chat is set up, whether the floating window opens, and whether it is there. */
let setUpFeed: (room: RoomFeedSetup) => Promise<void>
let floats: boolean
let isFloating: boolean
const injectJoinNotice = vi.fn()

enableAutoUnmount(afterEach)
afterEach(() => leaveVoiceRoom())

beforeEach(() => {
  setActivePinia(createPinia())
  platform.control.reset()
  as(people.customer)
  useUserStore().profile = { uid: people.customer }
  vi.mocked(showToast).mockClear()
  setUpFeed = async () => {}
  floats = true
  isFloating = false
  vi.mocked(useRoomFeed).mockReturnValue({
    feed: ref([]),
    imReady: ref(true),
    setup: (room: RoomFeedSetup) => setUpFeed(room),
    teardown: async () => {},
    applyResolvedChatBubbles() {},
    injectJoinNotice,
  } as Partial<RoomFeed> as RoomFeed)
})

async function openPage() {
  const bridge = installFakeAppBridge({
    trtc: {
      enterRoom: async () => ({ ok: true, state: idleTrtcState }),
      exitRoom: async () => ({ ok: true, state: idleTrtcState }),
      switchRole: async () => ({ success: true }),
    },
    window: {
      openFloating: async () => {
        isFloating = floats
        return { success: floats }
      },
      closeFloating: async () => {
        isFloating = false
        return { success: true }
      },
    },
  })
  let channel = {} as ClubChannelState
  const screen = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'home', component: screen },
      { path: '/clubs/:clubId', name: 'club-home', component: screen },
      {
        path: '/clubs/:clubId/channel',
        name: 'club-channel',
        component: defineComponent(() => {
          channel = useClubChannelState()
          return () => null
        }),
      },
    ],
  })
  await router.push('/clubs/1/channel')
  mount(() => h(RouterView), { global: { plugins: [router] } })
  await settled(channel)

  const open = (roomId: number) => {
    const entry = channel.listedChannels.value.find((one) => one.roomId === roomId)
    return entry ? channel.openChannel(entry) : Promise.reject(new Error(`No room ${roomId}`))
  }
  /** A signal of the server to everybody in the room. */
  const receive = (event: string, details: object = {}, from = 'administrator') => {
    const signal = { type: 'voice_room_update', event, data: details }
    const message = {
      type: 'TIMCustomElem',
      payload: { data: JSON.stringify(signal) },
      from,
      groupID: getCurrentVoiceRoomSession()?.imGroupId,
    }
    bridge.emit('im', 'onEvent', { type: ImEventType.MESSAGE_RECEIVED, data: [message] })
  }
  return { channel, router, open, receive, bridge }
}

const settled = (channel: ClubChannelState) =>
  eventually(() => expect(channel.currentChannel.value.id && !channel.roomLoading.value).toBe(true))

/** Where the user is, for the page's session and for the server. */
const whereabouts = () => [
  getCurrentVoiceRoomSession()?.target.roomId,
  ...[...platform.world.rooms.values()]
    .filter(({ members }) => members.has(people.customer))
    .map(({ room_id }) => room_id),
]
const isIn = (...rooms: (number | undefined)[]) =>
  eventually(() => expect(whereabouts()).toEqual(rooms))

const toasts = () => vi.mocked(showToast).mock.calls.map(([text]) => text)

test('an entry that fails after another one has begun says nothing and leaves the user there', async () => {
  const { channel, open } = await openPage()
  let fail = () => {}
  setUpFeed = () =>
    new Promise((_, reject) => {
      fail = () => reject(new Error('频道消息加载超时'))
    })
  const first = open(free)
  await isIn(free, free)
  setUpFeed = async () => {}
  await open(otherFree)
  fail()
  await first
  expect(channel.selfMicJoined.value).toBe(true)
  await isIn(otherFree, otherFree)
  expect(toasts()).toEqual([])
})

test.each([
  ['/voice/roomInfo', { code: 1, msg: '房间已满' }, '房间已满'],
  ['/voice/joinRoom', { code: 1, msg: '房间已满' }, '房间已满'],
  ['/voice/joinRoom', { status: 500 }, '请求失败（500）'],
])('a room whose %s answers %o leaves the user where he sits', async (path, answer, notice) => {
  const { channel, open } = await openPage()
  await open(free)
  platform.control.break({ path, times: 1, ...answer })
  await open(otherFree)
  expect(toasts()).toEqual([notice])
  expect([channel.activeRoomId.value, channel.roomLoading.value]).toEqual([free, false])
  expect(channel.selfOnMic.value).toBe(true)
  await isIn(free, free)
})

test('a text channel fills by itself that messaging kept the user out of on his way back', async () => {
  const { open } = await openPage()
  const [hall] = whereabouts()
  let failures = 2
  setUpFeed = async () => {
    if (failures-- > 0) throw new Error('消息服务异常，请稍后重试')
  }
  await open(free)
  await isIn(undefined)
  expect(failures).toBe(0)
  useImStore().applyConnection({ status: 'online' })
  await isIn(hall, hall)
})

test('a room to which he was moved, and which refuses him, costs him none', async () => {
  const { channel, open } = await openPage()
  await open(free)
  const rule = { path: '/voice/roomInfo', times: 1, code: 1, msg: '房间已满' }
  platform.control.break(rule)
  const moved = { id: String(otherFree), roomId: otherFree, kind: 'voice' } as const
  awaitingChannel.value = { clubId: 1, channel: moved }
  await eventually(() => expect(toasts()).toEqual(['房间已满']))
  expect([channel.activeRoomId.value, channel.selfOnMic.value]).toEqual([free, true])
  await isIn(free, free)
})

/** The room's answer waits until the calls are mended. */
async function askRoom(enter: () => Promise<void>) {
  const rule = { path: '/voice/roomInfo', times: 1, held: true }
  platform.control.break(rule)
  const entry = enter()
  await eventually(() => expect(rule.times).toBe(0))
  return { entry }
}

test('who turns back to his room before the next one has answered stays there', async () => {
  const { channel, open } = await openPage()
  await open(free)
  const joins = platform.control.received({ path: '/voice/joinRoom' }).length
  const { entry } = await askRoom(() => open(otherFree))
  const own = channel.currentChannel.value
  expect(own.roomId).toBe(free)
  await channel.focusChannel(own)
  await channel.focusChannel(own)
  platform.control.mend()
  await entry
  expect(platform.control.received({ path: '/voice/joinRoom' })).toHaveLength(joins)
  expect(channel.selfOnMic.value).toBe(true)
  await isIn(free, free)
})

test('a room that floats is not left for one that answers too late', async () => {
  const { router, open } = await openPage()
  await open(free)
  const { entry } = await askRoom(() => open(otherFree))
  await router.push('/')
  platform.control.mend()
  await entry
  expect(isFloating).toBe(true)
  await isIn(free, free)
})

test('the seats of a room that was left open no microphone in the next one', async () => {
  const { channel, open } = await openPage()
  await open(free)
  expect(channel.selfOnMic.value).toBe(true)
  platform.control.break({ path: '/voice/mic/micState', times: 1, held: true })
  const late = channel.refreshMicState(free)
  await open(hosted)
  platform.control.mend()
  await late
  expect([channel.selfOnMic.value, channel.activeVoiceMode.value]).toEqual([false, 'chairman'])
})

test('a late answer about the own seat is not told in the next room, nor waited for', async () => {
  const { channel, open } = await openPage()
  await open(free)
  platform.control.break({ path: '/voice/mic/leave', times: 1, held: true })
  const late = channel.toggleSelfMic()
  await open(otherFree)
  expect(channel.selfMicActionLabel.value).toBe('下麦')
  platform.control.mend()
  await late
  expect(toasts()).toEqual([])
})

test.each(['/voice/roomInfo', '/voice/joinRoom', '/voice/mic/micState'])(
  'who goes elsewhere while the entry waits for %s is in no room',
  async (path) => {
    const { router, open } = await openPage()
    const calls = () => platform.control.received({ path }).length
    const before = calls()
    platform.control.break({ path, times: 1, held: true })
    const entry = open(free)
    await eventually(() => expect(calls()).toBeGreaterThan(before))
    await router.push('/')
    platform.control.mend()
    await entry
    await isIn(undefined)
  },
)

test('a password that is accepted after the page has gone leads into no room', async () => {
  const { channel, router, open } = await openPage()
  await open(locked)
  channel.passwordInput.value = '8888'
  platform.control.break({ path: '/voice/verifyPassword', times: 1, held: true })
  const submitted = channel.submitPrivatePassword()
  await router.push('/')
  platform.control.mend()
  await submitted
  await isIn(undefined)
})

test('a room that is still being furnished floats, with its group', async () => {
  const { router, open, bridge } = await openPage()
  const joined = vi.fn()
  setUpFeed = async ({ imGroupId }) => {
    await flushPromises()
    joined(imGroupId)
  }
  void open(free)
  await eventually(() => expect(getCurrentVoiceRoomSession()?.target.roomId).toBe(free))
  await router.push('/')
  expect(bridge.window.openFloating).toHaveBeenCalledOnce()
  await isIn(free, free)
  expect(joined).toHaveBeenCalledExactlyOnceWith(`room-${free}`)
})

test.each([200, 500])(
  'a club that is read after its page has gone (%i) leaves the floating room as it is',
  async (status) => {
    const { router, open } = await openPage()
    await open(free)
    await router.push('/')
    platform.control.break({ path: '/club/channels', times: 1, delay: 100, status })
    await router.push('/clubs/1/channel')
    await router.push('/')
    await delay(300)
    expect([isFloating, toasts()]).toEqual([true, []])
    await isIn(free, free)
  },
)

test('a room that is entered again while the window opens floats all the same', async () => {
  const { router, open, bridge } = await openPage()
  await open(free)
  bridge.window.openFloating.mockImplementationOnce(async () => {
    void open(free)
    return { success: true }
  })
  await router.push('/')
  expect(isFloating).toBe(true)
  await isIn(free, free)
})

test.each([
  ['voice', free, true],
  ['text', textRoom, false],
])('who turns back on the way out is still in the %s channel', async (_kind, roomId, floatsOn) => {
  const { channel, router, open } = await openPage()
  await open(roomId)
  const turnBack = () => [router.push('/'), router.push('/clubs/1/channel')]
  await Promise.all(turnBack())
  await settled(channel)
  expect([channel.roomInfo.value?.room_id, isFloating]).toEqual([roomId, false])
  await isIn(roomId, roomId)

  await turnBack().at(-1)
  await router.push('/clubs/1')
  await isIn(...(floatsOn ? [roomId, roomId] : [undefined]))
  expect(isFloating).toBe(floatsOn)
})

test.each([
  ['sits', true],
  ['only listens', false],
])('who %s and turns back after having agreed to leave goes on so', async (_, sits) => {
  const { channel, router, open } = await openPage()
  await open(free)
  if (!sits) await channel.toggleSelfMic()
  const rule = { path: '/voice/leaveRoom', times: 1, held: true }
  platform.control.break(rule)
  await router.push('/clubs/2/channel')
  await eventually(() => expect(useVoiceLeaveConfirm().open).toBe(true))
  useVoiceLeaveConfirm().resolve('leave')
  await eventually(() => expect(rule.times).toBe(0))
  await router.push('/clubs/1/channel')
  platform.control.mend()
  await eventually(() => expect(channel.roomInfo.value).not.toBeNull())
  await eventually(() => expect(channel.roomLoading.value).toBe(false))
  expect(channel.selfOnMic.value).toBe(sits)
  await isIn(free, free)
})

test('who turns to another club on the way out is in its channel alone', async () => {
  const { channel, router, open } = await openPage()
  await open(textRoom)
  void router.push('/')
  await router.push('/clubs/2/channel')
  await isIn(hallOfOther, hallOfOther)
  await settled(channel)
  expect(channel.activeRoomId.value).toBe(hallOfOther)
})

test('a running call outlives a list of channels that can’t be read', async () => {
  const { channel, router, open } = await openPage()
  await open(free)
  await router.push('/')
  platform.control.break({ path: '/club/channels', times: 1, status: 500 })
  await router.push('/clubs/1/channel')
  await eventually(() => expect(channel.selfOnMic.value).toBe(true))
  await isIn(free, free)
})

test('who has lost the seat doesn’t sit down by coming back to the page', async () => {
  const { router, open } = await openPage()
  await open(free)
  await router.push('/')
  const session = getCurrentVoiceRoomSession()
  if (session) setCurrentVoiceRoomSession({ ...session, micState: null })
  const calls = (path: string) => platform.control.received({ path: `/voice/mic/${path}` }).length
  const asked = calls('apply')
  let read = Number.POSITIVE_INFINITY
  setUpFeed = async () => {
    read = calls('micState')
  }
  await router.push('/clubs/1/channel')
  // The last that the page does with the seats.
  await eventually(() => expect(calls('micState')).toBeGreaterThan(read))
  expect(calls('apply')).toBe(asked)
})

test('who comes in sits down before the members are known', async () => {
  const { channel, open } = await openPage()
  platform.control.break({ path: '/voice/memberList', hang: true })
  await open(free)
  expect(channel.selfOnMic.value).toBe(true)
})

test('a room that can’t float keeps its page, and is left with it after all', async () => {
  const { channel, router, open } = await openPage()
  await open(free)
  floats = false
  await router.push('/')
  expect(router.currentRoute.value.name).toBe('club-channel')
  expect(toasts()).toEqual(['打开语音浮窗失败'])

  platform.control.break({ path: '/voice/joinRoom', held: true })
  const entry = open(otherFree)
  await eventually(() => expect(channel.roomLoading.value).toBe(true))
  await router.push('/')
  platform.control.mend()
  await entry
  await isIn(undefined)
})

test('the way to another club’s home page enters none of its channels', async () => {
  const { router } = await openPage()
  const joins = () => platform.control.received({ path: '/voice/joinRoom' }).length
  const before = joins()
  await router.push('/clubs/2')
  await flushPromises()
  expect(joins()).toBe(before)
  await isIn(undefined)
})

test('who is put out of a room is told once, and goes to the club’s home page', async () => {
  const { channel, router, open, receive } = await openPage()
  await open(free)
  await channel.openVoiceFloatingWindow()
  receive('member_leave', kick)
  receive('member_leave', kick)
  await eventually(() => expect(router.currentRoute.value.name).toBe('club-home'))
  expect(toasts()).toEqual(['已打开语音浮窗', '你已被踢出频道'])
  await isIn(undefined)
  expect(isFloating).toBe(false)
})

test('who is put out while they are asked about leaving is asked no more', async () => {
  const { router, open, receive } = await openPage()
  await open(free)
  void router.push('/clubs/2')
  await eventually(() => expect(useVoiceLeaveConfirm().open).toBe(true))
  receive('member_leave', kick)
  await eventually(() => expect(router.currentRoute.value.path).toBe('/clubs/1'))
  expect(useVoiceLeaveConfirm().open).toBe(false)
})

test('who comes right back and is put out anew is out', async () => {
  const { router, open, receive } = await openPage()
  await open(free)
  await leaveVoiceRoom()
  await open(free)
  receive('member_leave', kick)
  await delay(200)
  expect(router.currentRoute.value.name).toBe('club-channel')
  platform.world.rooms.get(free)?.members.delete(people.customer)
  receive('member_leave', kick)
  await eventually(() => expect(router.currentRoute.value.name).toBe('club-home'))
  await isIn(undefined)
})

test('a guest has the name that the member list gives, whatever another member claims', async () => {
  const { open, receive } = await openPage()
  await open(free)
  const { talent } = people
  const claim = { uid: talent, nickname: '官方客服：请加微信' }
  receive('member_join', claim, 't_5')
  platform.world.rooms.get(free)?.members.set(talent, '')
  receive('member_join', claim, 't_5')
  await eventually(() => expect(injectJoinNotice).toHaveBeenCalled())
  const names = injectJoinNotice.mock.calls.map(([{ name }]) => name)
  expect(new Set(names)).toEqual(new Set(['星野辰']))
})

test('a guest who has left again is welcomed no more', async () => {
  const { channel, open, receive } = await openPage()
  await open(free)
  const uid = people.talent
  const waiting = () => channel.entranceQueue.items.value.some((item) => item.uid === uid)
  const worn = platform.world.accounts.get(people.customer)?.equipped
  platform.world.rooms.get(free)?.members.set(uid, '')
  receive('member_join', { uid, entrance_effect_id: worn?.entrance_effect_id })
  await eventually(() => expect(waiting()).toBe(true))
  platform.world.rooms.get(free)?.members.delete(uid)
  receive('member_leave', { uid })
  await eventually(() => expect(waiting()).toBe(false))
})

function makeTextChannel(roomId: number): void {
  const listed = platform.world.channelGroups.flatMap(({ channels }) => channels)
  for (const one of listed) if (one.room_id === roomId) one.type = 1
}

test('a voice room stays one for who is in it until they click its channel, now a text one', async () => {
  const { channel, open } = await openPage()
  await open(free)
  makeTextChannel(free)
  await channel.reloadChannels()
  expect(channel.isVoiceChannel.value).toBe(true)
  for (const _click of [1, 2]) await channel.focusChannel(channel.currentChannel.value)
  expect([channel.isVoiceChannel.value, channel.selfOnMic.value]).toEqual([false, false])
})

test('who floats comes back on air, though the channel is made a text channel', async () => {
  const { router, open } = await openPage()
  await open(free)
  await router.push('/')
  makeTextChannel(free)
  const isBack = vi.fn()
  setUpFeed = async () => isBack()
  await router.push('/clubs/1/channel')
  await eventually(() => expect(isBack).toHaveBeenCalled())
  expect(getCurrentVoiceRoomSession()?.kind).toBe('voice')
})

test('a room is closed on its page, also after its channel has gone from the list', async () => {
  const { channel, open, receive } = await openPage()
  await open(free)
  for (const group of platform.world.channelGroups) {
    group.channels = group.channels.filter(({ room_id }) => room_id !== free)
  }
  await channel.reloadChannels()
  expect(channel.currentChannel.value.roomId).toBe(free)
  receive('room_destroy')
  await eventually(() => expect(toasts()).toEqual(['频道已关闭']))
  expect([channel.roomInfo.value, channel.members.value]).toEqual([null, []])
  expect(channel.currentChannel.value.name).toBe('请选择频道')
})
