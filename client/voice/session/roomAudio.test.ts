import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { normalizeMicState } from '@/client/core/api/voiceRecords'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { startAsAudience, syncRoomAudio } from './roomAudio'
import { setCurrentVoiceRoomSession } from './state'
import { voiceRoom } from './testing/voiceRoom'

let bridge: FakeAppBridge
let refusals: number
const isOnAir = () => bridge.trtc.applyVoicePreferences.mock.lastCall?.[0]?.publishingAllowed
const heard = () => bridge.trtc.syncRemoteAudio.mock.lastCall?.[0]

beforeEach(() => {
  setActivePinia(createPinia())
  refusals = 0
  bridge = installFakeAppBridge({
    trtc: { switchRole: async () => ({ success: --refusals < 0 }) },
  })
  startAsAudience()
  enterRoom('31')
})

function enterRoom(id: string) {
  setCurrentVoiceRoomSession(
    voiceRoom({
      target: { id, roomId: 900 },
      roomInfo: { voice_mode: 'host' },
      joinResult: { user_id: 't_7' },
    }),
  )
}

const seats = (mode: string | undefined, ...uids: number[]) =>
  normalizeMicState({ mode, on_mic: uids.map((uid) => ({ uid })) })

test('only who has a seat and the engine’s leave to speak is on air', async () => {
  await syncRoomAudio(seats('free', 8, 7))
  expect(isOnAir()).toBe(true)
  await syncRoomAudio(seats('free', 8))
  expect(isOnAir()).toBe(false)
  refusals = 2
  await syncRoomAudio(seats('free', 7))
  expect(isOnAir()).toBe(false)
  expect(heard()?.onMicUserIds).toEqual(['t_7'])
  refusals = 1
  await syncRoomAudio(seats('free', 7))
  expect(isOnAir()).toBe(true)
})

test('who stands up while still being put on air stays silent', async () => {
  const states = [seats('free', 7), seats('free', 7), seats('free')]
  await Promise.all(states.map((state) => syncRoomAudio(state)))
  expect(isOnAir()).toBe(false)
  expect(bridge.trtc.switchRole.mock.calls).toEqual([[20], [21]])
})

test.each([
  ['31', 'free', undefined, false],
  ['31', 'free', 'chairman', true],
  ['31', 'host', undefined, true],
  ['31', undefined, undefined, true],
  ['order-room-5', 'host', undefined, false],
  ['audition-room-5', 'host', 'host', false],
])('in %s with seats "%s" under "%s" only those on a seat are heard: %s', async (...given) => {
  const [id, mode, override, hostModeGate] = given
  enterRoom(id)
  await syncRoomAudio(seats(mode, 8), override)
  expect(heard()).toEqual({ onMicUserIds: ['t_8'], hostModeGate })
})
