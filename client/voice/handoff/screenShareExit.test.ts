import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { stopScreenShareSession } from '@/client/screen-share/api/screenShareApi'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import {
  clearPendingScreenShare,
  getPendingScreenShare,
  isScreenShareActive,
  setPendingScreenShare,
  stopScreenShareForLeave,
} from './screenShareExit'

vi.mock('@/client/screen-share/api/screenShareApi')
beforeEach(() => clearPendingScreenShare())

test.each([
  ['s1', true],
  [' s2 ', false],
  [undefined, false],
])('after the end of the share %o the one in s2 is known: %s', (ended, isKnown) => {
  setPendingScreenShare('s2 ', 900)
  setPendingScreenShare(' ', 901)
  clearPendingScreenShare(ended)
  expect(getPendingScreenShare()).toEqual(isKnown ? { roomId: 's2', sourceRoomId: 900 } : undefined)
})

const engine = (phase: ScreenShareState['phase'], local: boolean) => {
  const getScreenShareState = async () => ({ phase, local }) as ScreenShareState
  return installFakeAppBridge({ trtc: { getScreenShareState } })
}

test.each([
  ['starting', true, true],
  ['sharing', true, true],
  ['sharing', false, false],
  ['stopping', true, false],
] as const)('a share that is %s, own: %s, ends with the room: %s', async (phase, local, ends) => {
  const bridge = engine(phase, local)
  expect(await isScreenShareActive()).toBe(ends)
  await stopScreenShareForLeave()
  await stopScreenShareForLeave({ stopCapture: false })
  expect(bridge.trtc.stopScreenShare).toHaveBeenCalledTimes(Number(ends))
})

test('an engine without an answer and a slow server keep nobody in the room', async () => {
  const bridge = engine('idle', false)
  for (const call of [bridge.trtc.getScreenShareState, bridge.trtc.releaseScreenShareRoom]) {
    call.mockRejectedValue(new Error('no engine'))
  }
  vi.mocked(stopScreenShareSession).mockReturnValue(new Promise(() => {}))
  expect(await isScreenShareActive()).toBe(false)
  setPendingScreenShare('s1', 900)
  expect(await isScreenShareActive()).toBe(true)
  await stopScreenShareForLeave()
  expect(vi.mocked(stopScreenShareSession).mock.lastCall?.[0]).toBe('s1')
  expect(getPendingScreenShare()).toBeUndefined()
  bridge.trtc.releaseScreenShareRoom.mockReturnValue(new Promise(() => {}))
  await stopScreenShareForLeave()
})
