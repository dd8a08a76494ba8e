// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { applyForMic, getMicState } from '@/client/core/api/voice'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { useImStore } from '@/client/core/im/store'
import { usePreferences } from '@/client/core/preferences/preferences'
import { idleTrtcState } from '@/shared/trtc/idleState'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { eventually } from '@/standins/eventually'
import { untilRoomLeft } from './leaveVoiceRoom'
import { applyMicState, isSelfOnMic } from './micState'
import { hasSelfLeaveIntent } from './selfIntent'
import { getCurrentVoiceRoomSession, type VoiceRoomTarget } from './state'
import {
  bumpVoiceRoomEnterGeneration,
  enterVoiceRoom,
  isVoiceRoomEnterSuperseded,
  leaveForEnd,
  leaveVoiceRoom,
  onVoiceRoomLeave,
} from './voiceRoomSession'

vi.mock('./tellSeatAudio')

const platform = await openPlatform()
const { as } = checkCalls(platform)

/** Like the real one it does one thing after the other, and an exit names no room. */
const engine = {
  room: 0,
  entries: 0,
  inTurn: createSerialQueue(),
  /** Before each entry is answered. */
  answer: async (): Promise<{ ok: boolean; error?: string }> => ({ ok: true }),
  sync: async () => ({ success: true as const }),
}

beforeEach(() => {
  setActivePinia(createPinia())
  platform.control.reset()
  as(people.customer)
  Object.assign(engine, {
    room: 0,
    entries: 0,
    answer: async () => ({ ok: true }),
    sync: async () => ({ success: true }),
  })
  installFakeAppBridge({
    trtc: {
      enterRoom: ({ roomId = 0 }) =>
        engine.inTurn(async () => {
          engine.entries++
          const answer = await engine.answer()
          if (answer.ok) engine.room = roomId
          return { ...answer, state: idleTrtcState }
        }),
      exitRoom: () =>
        engine.inTurn(() => {
          engine.room = 0
          return { ok: true, state: idleTrtcState }
        }),
      switchRole: async () => ({ success: true }),
      syncRemoteAudio: () => engine.sync(),
    },
  })
})

const channel = (roomId: number): VoiceRoomTarget => ({ id: `${roomId}`, roomId, clubId: 1 })
const enter = (roomId: number) => enterVoiceRoom(channel(roomId), { trtc: true })

/** Where the user is, for the page, the engine and the server. */
const whereabouts = () => [
  getCurrentVoiceRoomSession()?.target.roomId ?? 0,
  engine.room,
  [...platform.world.rooms.values()]
    .filter(({ members }) => members.has(people.customer))
    .map(({ room_id }) => room_id),
]

test.each([
  ['another room', [103, 104]],
  ['the same room', [103, 103]],
  ['two more rooms', [103, 104, 105]],
])('whoever clicks %s while the engine still enters ends there', async (_case, rooms) => {
  let release = () => {}
  const held = new Promise<void>((resolve) => {
    release = resolve
  })
  engine.answer = () => held.then(() => ({ ok: true }))
  const [first = 0, ...later] = rooms
  const clicks = [enter(first)]
  await eventually(() => expect(engine.entries).toBe(1))
  for (const room of later) clicks.push(enter(room))
  const settled = Promise.allSettled(clicks)
  // As far as they get meanwhile.
  await new Promise((resolve) => setTimeout(resolve, 300))
  release()

  const outcomes = await settled
  const last = rooms.at(-1)
  expect(outcomes.pop()).toMatchObject({ value: { target: { roomId: last } } })
  for (const outcome of outcomes) {
    expect(outcome.status === 'rejected' && isVoiceRoomEnterSuperseded(outcome.reason)).toBe(true)
  }
  expect(whereabouts()).toEqual([last, last, [last]])
})

test('nobody leaves a room for another one while messaging is away', async () => {
  await enter(103)
  useImStore().applyConnection({ status: 'offline' })
  await expect(enter(104)).rejects.toThrow('消息服务异常，请稍后重试')
  expect(whereabouts()).toEqual([103, 103, [103]])
})

test('a seat that others gave on the way in opens no microphone', async () => {
  usePreferences().patch({ voice: { inputMode: 'free' } })
  platform.world.rooms.get(103)?.seats.push(people.customer)
  const { micState } = await enter(103)
  expect(isSelfOnMic(micState)).toBe(false)
  applyMicState(await getMicState({ room_id: 103 }))
  expect(usePreferences().isHushed).toBe(true)
})

test('who clicks the held room again stays there, whatever was clicked in between', async () => {
  const held = await enter(103)
  const other = enter(104)
  expect(await enter(103)).toBe(held)
  await expect(other).rejects.toSatisfy(isVoiceRoomEnterSuperseded)
  expect(engine.entries).toBe(1)
  expect(whereabouts()).toEqual([103, 103, [103]])
})

test('a room that refuses the user leaves him in the one before', async () => {
  const held = await enter(103)
  breakCalls('/voice/roomInfo', { code: 1, msg: '房间已满' })
  await expect(enter(104)).rejects.toThrow('房间已满')
  expect(getCurrentVoiceRoomSession()).toBe(held)
  expect(whereabouts()).toEqual([103, 103, [103]])
})

test('an answer that got lost keeps nobody out of the next room', async () => {
  platform.control.break({ path: '/voice/roomInfo', times: 1, hang: true })
  const settled = vi.fn()
  enter(103).then(settled, settled)
  await eventually(() => expect(callsSince(0)).toContain('/voice/roomInfo'))
  await enter(104)
  expect(settled).not.toHaveBeenCalled()
  expect(whereabouts()).toEqual([104, 104, [104]])
})

test('who goes elsewhere while a room is being entered is in none', async () => {
  const entry = enter(103)
  bumpVoiceRoomEnterGeneration()
  await expect(entry).rejects.toSatisfy(isVoiceRoomEnterSuperseded)
  expect(whereabouts()).toEqual([0, 0, []])
})

test('whoever signs out on the way into a room isn’t listed there', async () => {
  const rule = { path: '/voice/joinRoom', times: 1, held: true }
  platform.control.break(rule)
  const entry = enter(103).catch(() => undefined)
  await eventually(() => expect(rule.times).toBe(0))
  const left = leaveForEnd().then(untilRoomLeft)
  platform.control.mend()
  await left
  expect(whereabouts()).toEqual([0, 0, []])
  await entry
})

const nothing = { code: 0, data: {} }

test.each([
  ['is unknown', () => breakCalls('/voice/roomInfo', { code: 1, msg: '房间已关闭' }), '房间已关闭'],
  ['has a password', () => lock(103), '请输入房间密码'],
  [
    'has no messaging group',
    () => {
      breakCalls('/voice/roomInfo', nothing)
      breakCalls('/voice/joinRoom', nothing)
    },
    '缺少 IM 群组 ID',
  ],
  [
    'comes without a signature',
    () => {
      breakCalls('/voice/roomInfo', nothing)
      breakCalls('/voice/joinRoom', { code: 0, data: { im_group_id: 'g' } })
    },
    '缺少 TRTC 进房凭证',
  ],
  ['is refused by the engine', () => refuse('TRTC 进房超时'), 'TRTC 进房超时'],
  ['is refused without a word', () => refuse(), 'TRTC 进房失败'],
  [
    'breaks the engine',
    () => {
      engine.sync = () => Promise.reject(new Error('engine away'))
    },
    'engine away',
  ],
])('a room that %s is left without a trace', async (_case, breakIt, message) => {
  breakIt()
  await expect(enter(103)).rejects.toThrow(message)
  expect(whereabouts()).toEqual([0, 0, []])
})

function breakCalls(path: string, answer: object) {
  platform.control.break({ path, ...answer })
}

function lock(roomId: number) {
  const room = platform.world.rooms.get(roomId)
  if (room) room.password = '8888'
}

function refuse(error?: string) {
  engine.answer = async () => ({ ok: false, error })
}

test('a join whose answer got lost is taken back', async () => {
  breakCalls('/voice/joinRoom', { status: 502 })
  await expect(enter(103)).rejects.toThrow()
  expect(platform.control.received({ path: '/voice/leaveRoom' })).toHaveLength(1)
})

test('a room whose seats can’t be read is entered all the same', async () => {
  breakCalls('/voice/mic/micState', { status: 500 })
  expect((await enter(103)).micState).toBeNull()
})

test('a text channel is entered without the engine, and is another stay than the voice room', async () => {
  const target = channel(103)
  // Where the page was when it was loaded again.
  engine.room = 104
  const text = await enterVoiceRoom(target, { trtc: false })
  expect(text.kind).toBe('im-only')
  expect(whereabouts()).toEqual([103, 0, [103]])
  expect((await enter(103)).kind).toBe('voice')
  expect(whereabouts()).toEqual([103, 103, [103]])
})

const callsSince = (start: number) =>
  platform.control
    .received()
    .slice(start)
    .map(({ path }) => path)

test('whoever leaves stands up first, and nothing that fails keeps them in', async () => {
  await enter(103)
  const seats = await applyForMic({ room_id: 103 })
  // Known by the messaging id alone.
  applyMicState({
    ...seats,
    self_on_mic: 0,
    on_mic: seats.on_mic.map((seat) => ({ ...seat, uid: '' })),
  })
  const told = vi.fn()
  const removers = [
    onVoiceRoomLeave(() => {
      throw new Error('broken listener')
    }),
    onVoiceRoomLeave(told),
  ]
  breakCalls('/voice/mic/leave', { status: 500 })
  const start = platform.control.received().length

  const leaving = leaveVoiceRoom()
  expect(getCurrentVoiceRoomSession()).toBeNull()
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ targetId: '103', kind: 'voice' }))
  expect(hasSelfLeaveIntent(103)).toBe(true)
  expect(leaveVoiceRoom({ fast: true })).toBe(leaving)
  await leaving
  expect(callsSince(start)).toEqual(['/voice/mic/leave', '/voice/leaveRoom'])
  expect(whereabouts()).toEqual([0, 0, []])
  for (const remove of removers) remove()
})

test('whoever may be there on another computer leaves only on this one', async () => {
  await enter(103)
  await leaveVoiceRoom({ onlyHere: true })
  expect(whereabouts()).toEqual([0, 0, [103]])
})

test('the microphone is closed while the server still thinks about the seat', async () => {
  await enter(103)
  applyMicState(await applyForMic({ room_id: 103 }))
  platform.control.break({ path: '/voice/mic/leave', hang: true })
  const leaving = leaveVoiceRoom({ fast: true })
  await eventually(() => expect(engine.room).toBe(0))
  await leaving
})

test('a new room is entered once the old one is left', async () => {
  await enter(103)
  const start = platform.control.received().length
  const leaving = leaveVoiceRoom()
  await enter(104)
  const changes = callsSince(start).filter((path) => path.endsWith('Room'))
  expect(changes).toEqual(['/voice/leaveRoom', '/voice/joinRoom'])
  expect(whereabouts()).toEqual([104, 104, [104]])
  await leaving
})
