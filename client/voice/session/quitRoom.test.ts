import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { quitVoiceRoom } from '@/client/core/api/voice'
import { ApiError } from '@/client/core/http/request'
import { quitRoom } from './quitRoom'
import { setCurrentVoiceRoomSession } from './state'
import { voiceRoom } from './testing/voiceRoom'

vi.mock('@/client/core/api/voice')
vi.mock('@/client/core/http/untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))

test.each([
  ['out', null, 2],
  ['in it again', voiceRoom({ target: { id: '103', roomId: 103 } }), 1],
])('a room left without a line hears of it later if the user is %s', async (_, session, times) => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  vi.mocked(quitVoiceRoom).mockReset().mockRejectedValueOnce(new ApiError(-1, '网络异常'))
  await quitRoom(103, 'leave')
  setCurrentVoiceRoomSession(session)
  await vi.runAllTimersAsync()
  expect(quitVoiceRoom).toHaveBeenCalledTimes(times)
})

test('a slow server hears of a left room once at a time, or nobody would get into the next room', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  setCurrentVoiceRoomSession(null)
  const timeout = new ApiError(-1, '请求超时')
  vi.mocked(quitVoiceRoom)
    .mockReset()
    .mockRejectedValueOnce(timeout)
    .mockRejectedValueOnce(timeout)
    .mockRejectedValueOnce(timeout)
  for (const _ of [1, 2, 3]) await quitRoom(103, 'enterRollback')
  await vi.runAllTimersAsync()
  expect(quitVoiceRoom).toHaveBeenCalledTimes(4)
})
