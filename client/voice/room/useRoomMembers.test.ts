import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { getMicState, getVoiceRoomMembers } from '@/client/core/api/voice'
import { ApiError } from '@/client/core/http/request'
import type { VoiceRoomSession } from '../session/state'
import { useRoomMembers } from './useRoomMembers'

vi.mock('@/client/core/api/voice')
vi.mock('@/client/core/http/untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))
vi.mock('../session/micState')
vi.mock('../session/roomAudio', () => ({ syncRoomAudio: async () => {} }))

const outage = new ApiError(502, '请求失败（502）', { status: 502 })
const minute = 60_000

test('a list that can’t be read is told once in each room and to who asks, and a server in trouble is asked only now and then', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  vi.mocked(getMicState).mockResolvedValue({} as Awaited<ReturnType<typeof getMicState>>)
  vi.mocked(getVoiceRoomMembers).mockRejectedValue(outage)
  const session = shallowRef({ target: { id: 'room', roomId: 1 } } as VoiceRoomSession)
  const onLoadFailed = vi.fn()
  const room = effectScope().run(() => useRoomMembers({ session, onLoadFailed }))
  room?.followMembers()
  await vi.advanceTimersByTimeAsync(minute)
  expect(vi.mocked(getVoiceRoomMembers).mock.calls.length).toBeGreaterThan(5)
  expect(onLoadFailed).toHaveBeenCalledOnce()
  room?.forgetMembers()
  session.value = { target: { id: 'next', roomId: 2 } } as VoiceRoomSession
  room?.followMembers()
  await vi.advanceTimersByTimeAsync(minute)
  expect(onLoadFailed).toHaveBeenCalledTimes(2)

  vi.mocked(getMicState).mockClear().mockRejectedValue(outage)
  await room?.readAgain()
  expect(onLoadFailed).toHaveBeenCalledTimes(2)
  await room?.refresh()
  expect(onLoadFailed).toHaveBeenCalledTimes(3)
  await vi.advanceTimersByTimeAsync(10 * minute)
  expect(vi.mocked(getMicState).mock.calls.length).toBeLessThan(40)
})
