import { afterEach, expect, test } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { ImEventType } from '@/client/core/im/vocabulary'
import { startGiftSendWatcher } from '@/client/wallet/gifts/giftWatcher'
import { useRoomGiftEffects } from './useRoomGiftEffects'

const scope = effectScope()
afterEach(() => scope.stop())

test('each room plays its own gifts, and each of them once', async () => {
  const bridge = installFakeAppBridge()
  startGiftSendWatcher()
  const group = ref('a')
  const queue = scope.run(() => useRoomGiftEffects(group))
  const shown = () => queue?.value.items.value.map(({ id }) => id)
  const give = (groupID: string, seq: number) => {
    const gift = { gift_catalog_id: 1, name: '玫瑰', anim_url: 'http://127.0.0.1:9/1.svga' }
    const data = { gift, sender: { uid: 7 }, receiver: { uid: 8 }, quantity: 1 }
    const signal = JSON.stringify({ type: 'voice_room_update', event: 'gift_send', data, seq })
    const message = { type: 'TIMCustomElem', payload: { data: signal }, from: 't_7', groupID }
    bridge.emit('im', 'onEvent', { type: ImEventType.MESSAGE_RECEIVED, data: [message] })
  }

  for (const [place, seq] of [
    ['a', 1],
    ['a', 1],
    ['b', 2],
  ] as const)
    give(place, seq)
  expect(shown()).toEqual(['1'])
  group.value = 'b'
  await nextTick()
  expect(shown()).toEqual(['2'])
  group.value = 'a'
  await nextTick()
  expect(shown()).toEqual([])
})
