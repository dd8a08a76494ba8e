import { expect, test } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { dispatchVoiceRoomSignal, type VoiceRoomSignalHandlers } from './dispatch'

installFakeAppBridge()

test.each([
  ['mic_update', 'mic'],
  ['mic_mode_change', 'mic'],
  ['member_join', 'member'],
  ['member_leave', 'member'],
  ['member_update', 'member'],
  ['admin_change', 'admin'],
  ['room_destroy', 'end'],
  ['screen_share_view', 'share'],
  ['screen_expire_warn', 'share'],
  ['talent_order', undefined],
  [' talent_order ', undefined],
  ['gift_send', undefined],
  ['', undefined],
])('the signal "%s" goes to: %s', async (event, handler) => {
  const told: string[] = []
  const note = (name: string) => async () => {
    await Promise.resolve()
    told.push(name)
  }
  const handlers: VoiceRoomSignalHandlers = {
    onMicUpdate: note('mic'),
    onMemberChange: note('member'),
    onAdminChange: note('admin'),
    onRoomDestroy: note('end'),
  }
  const signal = { event, data: {} }
  const isShare = handler === 'share'
  expect(await dispatchVoiceRoomSignal(signal, handlers)).toBe(handler !== undefined && !isShare)
  const withShares = { ...handlers, onScreenShare: note('share') }
  if (isShare) expect(await dispatchVoiceRoomSignal(signal, withShares)).toBe(true)
  expect(told).toEqual(handler ? [handler] : [])
})
