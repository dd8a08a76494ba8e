import { afterEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { normalizeUserVolume, useRoomSpeaking } from './useRoomSpeaking'

afterEach(() => vi.useRealTimers())

test.each([
  [0.5, 50],
  [0.02, 2],
  [1, 100],
  [1.5, 2],
  [250, 100],
  [-3, 0],
  [undefined, 0],
  ['loud', 0],
])('the reported volume %o is %i', (reported, volume) => {
  expect(normalizeUserVolume(reported)).toBe(volume)
})

const member = (uid: number): RoomMemberView => ({
  id: `${uid}`,
  uid,
  name: '',
  role: '',
  avatar: '',
  presence: 'online',
})

function openRoom() {
  vi.useFakeTimers()
  const bridge = installFakeAppBridge()
  const self = { selfOnMic: ref(true), micEnabled: ref(true), systemLoopback: ref(false) }
  const speaking = useRoomSpeaking({ ...self, selfMemberIds: [7, undefined, 'dev_t_7'] })
  speaking.start()
  const report = (volumes: Record<string, number>) =>
    bridge.emit('trtc', 'onUserVolumes', {
      userVolumes: Object.entries(volumes).map(([userId, volume]) => ({ userId, volume })),
      totalVolume: 0,
    })
  const who = () => [7, 1024, 1025].filter((uid) => speaking.isMemberSpeaking(member(uid)))
  return { ...speaking, self, report, who }
}

test('somebody speaks until a quiet report comes, or none for a second', () => {
  const room = openRoom()
  room.report({ t_1024: 3, dev_t_1025: 60 })
  expect(room.who()).toEqual([1024, 1025])
  room.report({ t_1024: 2 })
  expect(room.who()).toEqual([1025])

  vi.advanceTimersByTime(900)
  room.report({ t_1025: 60 })
  vi.advanceTimersByTime(900)
  expect(room.who()).toEqual([1025])
  vi.advanceTimersByTime(1100)
  expect(room.who()).toEqual([])
})

test('the user speaks only from a seat, with an open microphone or the system’s sound', () => {
  const { self, report, who } = openRoom()
  report({ '': 40 })
  expect(who()).toEqual([7])
  self.micEnabled.value = false
  report({ '': 40 })
  expect(who()).toEqual([])
  self.systemLoopback.value = true
  report({ '': 40 })
  expect(who()).toEqual([7])
  self.selfOnMic.value = false
  report({ t_1024: 40 })
  expect(who()).toEqual([1024])
})

test('reports that change nobody’s state draw nothing anew, and a stop ends all', () => {
  const { speakingIdentitySet, start, stop, report, who } = openRoom()
  report({ t_1024: 40, t_1025: 3 })
  const shown = speakingIdentitySet.value
  report({ t_1025: 80, t_1024: 9 })
  expect(speakingIdentitySet.value).toBe(shown)

  stop()
  report({ t_1024: 40 })
  start()
  expect(who()).toEqual([])
})
