import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { onGiftSent, startGiftSendWatcher } from './giftWatcher'

const payload = {
  gift: { gift_catalog_id: 1, name: '玫瑰' },
  sender: { uid: 7 },
  receiver: { uid: 8 },
  quantity: 1,
}
const custom = (from: string, signal: object, place: object) => ({
  type: 'TIMCustomElem',
  from,
  payload: { data: JSON.stringify(signal) },
  ...place,
})
const inRoom = (from: string, place: object = { groupID: 'room' }) =>
  custom(
    from,
    { type: 'voice_room_update', event: 'gift_send', data: payload, ts: 5, seq: 1 },
    place,
  )
const notice = (from: string) =>
  custom(
    from,
    { type: 'system_notice', msg_type: 'gift', jmp_id: JSON.stringify(payload) },
    { conversationID: `C2C${from}`, sequence: 2, time: 6 },
  )

test('gifts count from the platform or their giver, and every listener hears of them', () => {
  const bridge = installFakeAppBridge()
  startGiftSendWatcher()
  startGiftSendWatcher()
  const heard = vi.fn()
  onGiftSent(() => {
    throw new Error('broken')
  })
  const stop = onGiftSent(heard)
  const arrive = (...data: object[]) =>
    bridge.emit('im', 'onEvent', { type: 'messageReceived', data })

  arrive(inRoom('administrator'), inRoom('t_7', { conversationID: 'GROUProom' }), inRoom('t_9'))
  arrive(notice('t_9000002'), notice('t_7'))
  const room = { payload, seq: '1', ts: 5, groupId: 'room' }
  const told = heard.mock.calls.map(([event]) => event)
  expect(told).toEqual([
    { ...room, fromServer: true },
    { ...room, fromServer: false },
    { payload, fromServer: true, seq: '2', ts: 6 },
  ])

  stop()
  arrive(notice('t_9000002'))
  expect(heard).toHaveBeenCalledTimes(3)
})
