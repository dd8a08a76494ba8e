import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { usePreferences } from '@/client/core/preferences/preferences'
import { eventually } from '@/standins/eventually'
import { leaveVoiceRoom } from '../session/leaveVoiceRoom'
import { setCurrentVoiceRoomSession } from '../session/state'
import { auditionRoom, orderRoom, textChannel, voiceRoom } from '../session/testing/voiceRoom'
import { leaveCurrentVoiceRoom } from './leaveRoom'
import {
  decideAuditionToChannel,
  decideEnterOrderRoom,
  decideOrderRoomToChannel,
} from './roomChange'
import { isScreenShareActive } from './screenShareExit'

vi.mock('./leaveRoom')
vi.mock('./screenShareExit')

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
})

const clubRoom = voiceRoom()
const toOrderRoom = (orderRoomId: string) => () =>
  decideEnterOrderRoom({ name: 'order-room-home', params: { orderRoomId } })

test.each([
  [clubRoom, toOrderRoom('8'), '离开当前语音频道？', 'asks unless never'],
  [orderRoom, toOrderRoom('8'), '离开当前订单语聊房？', 'asks unless never'],
  [orderRoom, decideOrderRoomToChannel, '离开当前订单语聊房？', 'asks unless never'],
  [auditionRoom, toOrderRoom('8'), '离开当前试音房？', 'asks always'],
  [auditionRoom, decideAuditionToChannel, '离开当前试音房？', 'asks always'],
  [orderRoom, toOrderRoom('77'), '', 'stays'],
  [textChannel, toOrderRoom('8'), '', 'stays'],
  [clubRoom, decideOrderRoomToChannel, '', 'stays'],
  [orderRoom, decideAuditionToChannel, '', 'stays'],
] as const)('change %#: "%2$s" %3$s', async (room, decide, title, rule) => {
  const dialog = useAppConfirmDialogHost()
  const { interaction } = usePreferences().preferences
  setCurrentVoiceRoomSession(room)
  for (const behaviour of ['alwaysAsk', 'floatWindow', 'neverAsk'] as const) {
    vi.clearAllMocks()
    interaction.exitRoomBehavior = behaviour
    const asks =
      rule === 'asks always' || (rule === 'asks unless never' && behaviour !== 'neverAsk')
    if (asks) {
      const refused = decide()
      await eventually(() => expect(dialog.pendingConfirm?.title).toBe(title))
      dialog.close(false)
      expect(await refused).toBe('cancel')
      expect(leaveCurrentVoiceRoom).not.toHaveBeenCalled()
    }
    const agreed = decide()
    if (asks) {
      await eventually(() => expect(dialog.open).toBe(true))
      dialog.close(true)
    }
    expect(await agreed).toBe('proceed')
    expect(leaveCurrentVoiceRoom).toHaveBeenCalledTimes(rule === 'stays' ? 0 : 1)
  }
})

test('a room with a shared screen is left only after asking', async () => {
  vi.mocked(isScreenShareActive).mockResolvedValue(true)
  usePreferences().preferences.interaction.exitRoomBehavior = 'neverAsk'
  setCurrentVoiceRoomSession(clubRoom)
  const leavePageRoom = vi.fn(async () => {})
  const route = { name: 'order-room-home', params: { orderRoomId: '8' } }
  const decided = decideEnterOrderRoom(route, { leavePageRoom })
  const dialog = useAppConfirmDialogHost()
  await eventually(() => expect(dialog.pendingConfirm?.confirmLabel).toBe('进入并关闭'))
  expect(leavePageRoom).not.toHaveBeenCalled()
  dialog.close(true)
  expect(await decided).toBe('proceed')
  expect(leavePageRoom).toHaveBeenCalledOnce()
})

test('whoever is put out of the room is asked no more, and gets where they want to go', async () => {
  usePreferences().preferences.interaction.exitRoomBehavior = 'alwaysAsk'
  setCurrentVoiceRoomSession(orderRoom)
  const decided = decideOrderRoomToChannel()
  const dialog = useAppConfirmDialogHost()
  expect(dialog.open).toBe(true)
  void leaveVoiceRoom()
  expect(dialog.open).toBe(false)
  expect(await decided).toBe('proceed')
})
