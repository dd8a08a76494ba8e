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
  ['order_completed', 'order'],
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
    onScreenShare: note('share'),
    onOrderEvent: note('order'),
  }
  const signal = { event, data: {} }
  expect(await dispatchVoiceRoomSignal(signal, handlers)).toBe(handler !== undefined)
  const withoutShares = { ...handlers, onScreenShare: null }
  if (handler === 'share') expect(await dispatchVoiceRoomSignal(signal, withoutShares)).toBe(false)
  expect(told).toEqual(handler ? [handler] : [])
})
