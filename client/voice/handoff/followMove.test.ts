// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { eventually } from '@/standins/eventually'
import { setCurrentVoiceRoomSession } from '../session/state'
import { voiceRoom } from '../session/testing/voiceRoom'
import { startVoiceFloatingKeeper } from './floatingKeeper'
import { keepFloatedRoom } from './followMove'
import { leaveCurrentVoiceRoom } from './leaveRoom'
import { setPendingScreenShare } from './screenShareExit'

vi.mock('./floatingKeeper')
vi.mock('./leaveRoom')

test('whoever looks elsewhere is told that a move waits for them, as it ends their share', async () => {
  setActivePinia(createPinia())
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  const { window } = installFakeAppBridge()
  const room = voiceRoom()
  setCurrentVoiceRoomSession(room)
  setPendingScreenShare('s1', room.target.roomId)
  keepFloatedRoom(room)
  const [keeper] = vi.mocked(startVoiceFloatingKeeper).mock.lastCall ?? []
  const move = { channel_id: '32', room_id: 901, channel_type: 2, channel_name: '开黑二号' }
  const followed = keeper?.onMove(move as Parameters<typeof keeper.onMove>[0], 'obey')
  await eventually(() => expect(window.showNotification).toHaveBeenCalledOnce())
  expect(window.showNotification.mock.lastCall?.[1]).toContain('开黑二号')
  useAppConfirmDialogHost().close(false)
  await followed
  expect(leaveCurrentVoiceRoom).not.toHaveBeenCalled()
})
