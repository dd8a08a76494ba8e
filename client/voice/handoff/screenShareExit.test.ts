import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { stopScreenShareSession } from '@/client/screen-share/api/screenShareApi'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import { leaveVoiceRoom } from '../session/leaveVoiceRoom'
import { setCurrentVoiceRoomSession } from '../session/state'
import { voiceRoom } from '../session/testing/voiceRoom'
import {
  clearPendingScreenShare,
  getPendingScreenShare,
  isScreenShareActive,
  setPendingScreenShare,
} from './screenShareExit'

vi.mock('@/client/core/api/voice')
vi.mock('@/client/screen-share/api/screenShareApi')
beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  clearPendingScreenShare()
})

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

test.each([
  ['starting', true, true],
  ['sharing', true, true],
  ['sharing', false, false],
  ['stopping', true, false],
] as const)('a share that is %s, own: %s, is active: %s', async (phase, local, isActive) => {
  const getScreenShareState = async () => ({ phase, local }) as ScreenShareState
  installFakeAppBridge({ trtc: { getScreenShareState } })
  expect(await isScreenShareActive()).toBe(isActive)
})

test.each([
  ['here', {}, ['s1']],
  ['maybe on another computer', { onlyHere: true }, []],
])('a share ends with its room, when the user is %s', async (_, how, told) => {
  const { trtc, window } = installFakeAppBridge()
  trtc.releaseScreenShareRoom.mockRejectedValue(new Error('no engine'))
  vi.mocked(stopScreenShareSession).mockReturnValue(new Promise(() => {}))
  setCurrentVoiceRoomSession(voiceRoom())
  setPendingScreenShare('s1', 900)
  await leaveVoiceRoom(how)
  expect(vi.mocked(stopScreenShareSession).mock.calls.map(([room]) => room)).toEqual(told)
  expect(getPendingScreenShare()).toBeUndefined()
  expect(trtc.releaseScreenShareRoom).toHaveBeenCalledOnce()
  expect(window.closeScreenSharePopup).toHaveBeenCalledOnce()
})
