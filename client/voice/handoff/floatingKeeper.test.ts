import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getMicState, getVoiceRoomMembers } from '@/client/core/api/voice'
import { normalizeMicState, normalizeRoomMember } from '@/client/core/api/voiceRecords'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { request } from '@/client/core/http/request'
import { ImEventType } from '@/client/core/im/vocabulary'
import { useUserStore } from '@/client/core/stores/user'
import { eventually } from '@/standins/eventually'
import { sessionHooks } from '../session/hooks'
import { getCurrentVoiceRoomSession, setCurrentVoiceRoomSession } from '../session/state'
import { voiceRoom } from '../session/testing/voiceRoom'
import { startVoiceFloatingKeeper, stopVoiceFloatingKeeper } from './floatingKeeper'
import { markFloatingHostOpen, useFloatingWindowStore } from './floatingWindow'
import { refreshFloatedName } from './refreshFloatedRoom'

// Nobody waits here for the pause between two questions to the server.
vi.mock('@/client/core/time/spaced', () => ({ spaced: (task: unknown) => task }))
vi.mock('@/client/core/api/voice')
vi.mock('../session/tellWhyLeft')
vi.mock('@/client/core/im/client', () => ({ getImUserId: () => `t_${self}` }))

const self = 7
const room = voiceRoom()
const otherRoom = voiceRoom({ target: { id: '32', roomId: 901, clubId: 12 } })
const { roomId } = room.target
const onForcedLeave = vi.fn(async () => setCurrentVoiceRoomSession(null))

const list = (...uids: number[]) => ({
  list: uids.map((uid) => normalizeRoomMember({ uid })).filter((member) => member !== undefined),
})
const seats = (...uids: number[]) => normalizeMicState({ on_mic: uids.map((uid) => ({ uid })) })

let bridge: FakeAppBridge

const signal = (event: string, data: object = {}, address: object = {}) =>
  bridge.emit('im', 'onEvent', {
    type: ImEventType.MESSAGE_RECEIVED,
    data: [
      {
        type: 'TIMCustomElem',
        from: 'administrator',
        groupID: room.imGroupId,
        payload: { data: JSON.stringify({ type: 'voice_room_update', event, data }) },
        ...address,
      },
    ],
  })
const turn = () => new Promise((resolve) => setTimeout(resolve))
const pushed = () => bridge.floating.pushMembers.mock.calls.map(([push]) => push)

beforeEach(async () => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  useUserStore().profile = { uid: self }
  bridge = installFakeAppBridge({ trtc: { switchRole: async () => ({ success: true }) } })
  vi.mocked(getVoiceRoomMembers).mockResolvedValue(list(self, 8))
  vi.mocked(getMicState).mockResolvedValue(seats(8))
  setCurrentVoiceRoomSession(room)
  startVoiceFloatingKeeper({ roomId, imGroupId: room.imGroupId, onForcedLeave, onMove: vi.fn() })
  await eventually(() => expect(pushed()).toHaveLength(1))
})
afterEach(stopVoiceFloatingKeeper)

test('the floating window follows who sits on a seat', async () => {
  vi.mocked(getMicState).mockResolvedValue(seats(self))
  signal('mic_update')
  await eventually(() => expect(pushed()).toHaveLength(2))
  expect(pushed()[1]).toMatchObject({
    roomId,
    members: [
      { uid: self, onMic: true },
      { uid: 8, onMic: false },
    ],
  })
  expect(getCurrentVoiceRoomSession()?.floatingMembers).toEqual(pushed()[1]?.members)
  expect(bridge.trtc.applyVoicePreferences).toHaveBeenLastCalledWith(
    expect.objectContaining({ publishingAllowed: true }),
  )
})

test('a channel that is renamed meanwhile shows its new name', async () => {
  markFloatingHostOpen()
  const list = [{ id: 31, name: '二车', room_id: roomId }]
  vi.spyOn(request, 'get').mockResolvedValue([{ id: 1, list }])
  await refreshFloatedName()
  expect(useFloatingWindowStore().hostDisplay?.title).toBe('二车')
})

test('seats that can’t be read are read again: the user may have lost the own one', async () => {
  vi.useFakeTimers()
  vi.mocked(getMicState).mockRejectedValueOnce(new Error('offline'))
  signal('mic_update')
  await vi.advanceTimersByTimeAsync(6000)
  vi.useRealTimers()
  expect(pushed()).toHaveLength(2)
})

test.each([
  ['the user has gone to another room', () => setCurrentVoiceRoomSession(otherRoom)],
  ['the room’s screen has taken it back', stopVoiceFloatingKeeper],
])('seats that are read after %s change nothing', async (_, leave) => {
  let answer = (_state: ReturnType<typeof seats>) => {}
  vi.mocked(getMicState).mockReturnValue(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  sessionHooks.voiceRoomKeeper.refresh()
  leave()
  const left = getCurrentVoiceRoomSession()
  bridge.trtc.applyVoicePreferences.mockClear()
  answer(seats(self))
  await turn()
  expect(getCurrentVoiceRoomSession()).toBe(left)
  expect(bridge.trtc.applyVoicePreferences).not.toHaveBeenCalled()
  expect(pushed()).toHaveLength(1)
})

const kick = { uid: self, is_kick: 1 }
test.each<[string, object, string, number[], string]>([
  ['member_leave', kick, 'administrator', [self], '你已被踢出频道'],
  [
    'member_leave',
    { uid: self, reason: 'offline' },
    '@TIM#SYSTEM',
    [self],
    '连接已断开，已离开频道',
  ],
  ['room_destroy', {}, 'administrator', [self], '频道已关闭'],
  ['room_destroy', { room_id: 901 }, 'administrator', [], ''],
  ['member_leave', { uid: self, reason: 'leave' }, 'administrator', [], ''],
  // Others can write such signals too; the member list tells whether it's true.
  ['member_leave', kick, 't_8', [self, 8], ''],
  ['member_leave', kick, 't_8', [8], '你已被踢出频道'],
  ['room_destroy', {}, 't_8', [self, 8], ''],
])('%s %o of %s, with %o in the room: "%s"', async (event, data, from, uids, message) => {
  vi.mocked(getVoiceRoomMembers).mockResolvedValue(list(...uids))
  signal(event, data, { from })
  signal(event, data, { from })
  await turn()
  expect(onForcedLeave.mock.calls).toEqual(message ? [[message]] : [])
})

test('neither other groups nor a room that has its screen again are followed', async () => {
  signal('room_destroy', {}, { groupID: 'group-901' })
  signal('mic_update', {}, { groupID: 'group-901' })
  stopVoiceFloatingKeeper()
  signal('mic_update')
  await turn()
  expect(onForcedLeave).not.toHaveBeenCalled()
  expect(getMicState).toHaveBeenCalledOnce()
})
