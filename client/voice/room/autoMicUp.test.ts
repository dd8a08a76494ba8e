import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { applyForMic, getMicState } from '@/client/core/api/voice'
import { normalizeMicState } from '@/client/core/api/voiceRecords'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { useUserStore } from '@/client/core/stores/user'
import { setCurrentVoiceRoomSession } from '../session/state'
import { orderRoom, voiceRoom } from '../session/testing/voiceRoom'
import { autoMicUp } from './autoMicUp'

vi.mock('@/client/core/api/voice')

const { roomId } = orderRoom.target
const seats = (...uids: number[]) => normalizeMicState({ on_mic: uids.map((uid) => ({ uid })) })

let bridge: FakeAppBridge
beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 7 }
  bridge = installFakeAppBridge({ trtc: { switchRole: async () => ({ success: true }) } })
  setCurrentVoiceRoomSession(orderRoom)
})

test.each([
  ['the answer lists them', seats(7), [], true, 0],
  ['the second state does', seats(), [seats(), seats(7)], true, 2],
  ['nobody ever does', seats(8), [seats(8), seats(8), seats(8), seats(7)], false, 3],
])('the user sits when %s', async (_, answer, states, isSeated, reads) => {
  vi.mocked(applyForMic).mockResolvedValue(answer)
  for (const state of states) vi.mocked(getMicState).mockResolvedValueOnce(state)
  expect(await autoMicUp(roomId)).toBe(isSeated)
  expect(getMicState).toHaveBeenCalledTimes(reads)
})

test('who sits already asks for nothing', async () => {
  setCurrentVoiceRoomSession({ ...orderRoom, micState: seats(7) })
  expect(await autoMicUp(roomId)).toBe(true)
  expect(applyForMic).not.toHaveBeenCalled()
})

test('a seat that comes too late opens no microphone in the next room', async () => {
  const next = voiceRoom()
  vi.mocked(applyForMic).mockImplementation(async () => {
    setCurrentVoiceRoomSession(next)
    return seats(7)
  })
  expect(await autoMicUp(roomId)).toBe(false)
  expect(bridge.trtc.applyVoicePreferences).not.toHaveBeenCalled()
})
