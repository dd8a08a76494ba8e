import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { usePreferences } from '@/client/core/preferences/preferences'
import { appRouter } from '@/client/core/router/appRouter'
import { eventually } from '@/standins/eventually'
import { leaveVoiceRoom } from '../session/leaveVoiceRoom'
import { setCurrentVoiceRoomSession } from '../session/state'
import { auditionRoom, orderRoom, textChannel, voiceRoom } from '../session/testing/voiceRoom'
import {
  decideAuditionToChannel,
  decideEnterOrderRoom,
  decideOrderRoomToChannel,
} from './roomChange'
import { isScreenShareActive } from './screenShareExit'
import { requestVoiceLeaveChoice, useVoiceLeaveConfirm } from './useVoiceLeaveConfirm'

vi.mock('./screenShareExit')

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
})

const clubRoom = voiceRoom()
const hooks = { leavePageRoom: vi.fn() }
const toOrderRoom = (orderRoomId: string) => () =>
  decideEnterOrderRoom({ name: 'order-room-home', params: { orderRoomId } }, hooks)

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
      const refused = decide(hooks)
      await eventually(() => expect(dialog.pendingConfirm?.title).toBe(title))
      dialog.close(false)
      expect(await refused).toBe('cancel')
      expect(hooks.leavePageRoom).not.toHaveBeenCalled()
    }
    const agreed = decide(hooks)
    if (asks) {
      await eventually(() => expect(dialog.open).toBe(true))
      dialog.close(true)
    }
    expect(await agreed).toBe('proceed')
    expect(hooks.leavePageRoom).toHaveBeenCalledTimes(rule === 'stays' ? 0 : 1)
  }
})

test('a shared screen ends only after asking', async () => {
  vi.mocked(isScreenShareActive).mockResolvedValue(true)
  usePreferences().preferences.interaction.exitRoomBehavior = 'neverAsk'
  setCurrentVoiceRoomSession(clubRoom)
  const decided = toOrderRoom('8')()
  const dialog = useAppConfirmDialogHost()
  await eventually(() => expect(dialog.pendingConfirm?.confirmLabel).toBe('进入并关闭'))
  expect(hooks.leavePageRoom).not.toHaveBeenCalled()
  dialog.close(true)
  expect(await decided).toBe('proceed')
  expect(hooks.leavePageRoom).toHaveBeenCalledOnce()
})

test('whoever is put out of the room is asked no more, and gets where they want to go', async () => {
  usePreferences().preferences.interaction.exitRoomBehavior = 'alwaysAsk'
  setCurrentVoiceRoomSession(orderRoom)
  const decided = decideOrderRoomToChannel(hooks)
  const dialog = useAppConfirmDialogHost()
  expect(dialog.open).toBe(true)
  void leaveVoiceRoom()
  expect(dialog.open).toBe(false)
  expect(await decided).toBe('proceed')
})

test('whoever goes elsewhere meanwhile is asked no more, and keeps his room', async () => {
  usePreferences().preferences.interaction.exitRoomBehavior = 'alwaysAsk'
  setCurrentVoiceRoomSession(orderRoom)
  const decided = decideOrderRoomToChannel(hooks)
  await appRouter.push('/')
  expect(await decided).toBe('cancel')
  // The page that he is on is no other one.
  const again = decideOrderRoomToChannel(hooks)
  await appRouter.push('/')
  expect(await again).toBe('cancel')
  expect(hooks.leavePageRoom).not.toHaveBeenCalled()
})

test('of two ways out, the newer one is asked about, in whichever dialog', async () => {
  setCurrentVoiceRoomSession(orderRoom)
  const toRoom = toOrderRoom('8')()
  const dialog = useAppConfirmDialogHost()
  await eventually(() => expect(dialog.open).toBe(true))
  const toPage = requestVoiceLeaveChoice()
  expect([await toRoom, dialog.open]).toEqual(['cancel', false])
  const toRoomAgain = toOrderRoom('8')()
  expect(await toPage).toBe('cancel')
  expect([useVoiceLeaveConfirm().open, dialog.open]).toEqual([false, true])
  dialog.close(true)
  expect(await toRoomAgain).toBe('proceed')
})
