// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { ApiError } from '@/client/core/http/apiError'
import { eventually } from '@/standins/eventually'
import { getCurrentVoiceRoomSession, setCurrentVoiceRoomSession } from '../session/state'
import { voiceRoom } from '../session/testing/voiceRoom'
import { enterVoiceRoom, VoiceRoomEnterSupersededError } from '../session/voiceRoomSession'
import { startVoiceFloatingKeeper } from './floatingKeeper'
import { awaitingChannel, keepFloatedRoom } from './followMove'
import { leaveCurrentVoiceRoom } from './leaveRoom'
import { clearPendingScreenShare, setPendingScreenShare } from './screenShareExit'

vi.mock('./floatingKeeper')
vi.mock('./leaveRoom')
vi.mock('../room/autoMicUp')
vi.mock('../session/voiceRoomSession', async (original) => ({
  ...(await original<object>()),
  enterVoiceRoom: vi.fn(),
}))

/** Moves the user out of a room that floats. */
function moveFrom(room: ReturnType<typeof voiceRoom>) {
  setCurrentVoiceRoomSession(room)
  keepFloatedRoom(room)
  const [keeper] = vi.mocked(startVoiceFloatingKeeper).mock.lastCall ?? []
  const move = { channel_id: '32', room_id: 901, channel_type: 2, channel_name: '开黑二号' }
  return keeper?.onMove(move as Parameters<typeof keeper.onMove>[0], 'obey')
}

test('whoever looks elsewhere is told that a move waits for them, as it ends their share', async () => {
  setActivePinia(createPinia())
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  const { window } = installFakeAppBridge()
  const room = voiceRoom()
  setPendingScreenShare('s1', room.target.roomId)
  const followed = moveFrom(room)
  await eventually(() => expect(window.showNotification).toHaveBeenCalledOnce())
  expect(window.showNotification.mock.lastCall?.[1]).toContain('开黑二号')
  useAppConfirmDialogHost().close(false)
  await followed
  expect(leaveCurrentVoiceRoom).not.toHaveBeenCalled()
})

test('whoever goes to another room on the way is not taken to the channel later', async () => {
  setActivePinia(createPinia())
  installFakeAppBridge()
  clearPendingScreenShare()
  vi.mocked(enterVoiceRoom).mockRejectedValue(new VoiceRoomEnterSupersededError())
  await moveFrom(voiceRoom())
  expect(enterVoiceRoom).toHaveBeenCalledOnce()
  expect(awaitingChannel.value).toBeUndefined()
})

test.each([
  ['before he has left', false],
  ['after he has left', true],
])('a channel that refuses whoever is moved there %s costs him none', async (_, isOut) => {
  setActivePinia(createPinia())
  const openFloating = vi.fn(async () => ({ success: true }))
  const { window } = installFakeAppBridge({ window: { openFloating } })
  vi.mocked(leaveCurrentVoiceRoom).mockClear()
  const room = voiceRoom()
  vi.mocked(enterVoiceRoom)
    .mockReset()
    .mockImplementationOnce(async () => {
      if (isOut) setCurrentVoiceRoomSession(null)
      throw new ApiError(1, '房间已满')
    })
    .mockImplementationOnce(async () => {
      setCurrentVoiceRoomSession(room)
      return room
    })
  await moveFrom(room)
  expect(leaveCurrentVoiceRoom).not.toHaveBeenCalled()
  expect(getCurrentVoiceRoomSession()?.target).toEqual(room.target)
  expect(openFloating).toHaveBeenCalledTimes(Number(isOut))
  expect(window.showNotification.mock.lastCall?.[1]).toBe('未能移动到「开黑二号」频道：房间已满')
})
