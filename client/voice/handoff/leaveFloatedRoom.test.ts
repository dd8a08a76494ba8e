import { expect, test, vi } from 'vitest'
import { leaveFloatedRoom } from './leaveFloatedRoom'
import { leaveCurrentVoiceRoom } from './leaveRoom'
import { isScreenShareActive } from './screenShareExit'

vi.mock('./leaveRoom')
vi.mock('./screenShareExit')

test.each([false, true])('a room with a shared screen is left when confirmed: %s', async (sure) => {
  vi.clearAllMocks()
  vi.mocked(isScreenShareActive).mockResolvedValue(true)
  const confirm = vi.fn(async () => sure)
  expect(await leaveFloatedRoom(confirm)).toBe(sure)
  expect(confirm).toHaveBeenCalledExactlyOnceWith(true)
  expect(leaveCurrentVoiceRoom).toHaveBeenCalledTimes(Number(sure))
})
