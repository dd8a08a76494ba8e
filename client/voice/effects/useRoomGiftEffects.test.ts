import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { ImEventType } from '@/client/core/im/vocabulary'
import { getGiftCatalog } from '@/client/wallet/gifts/giftApi'
import { readGiftCatalog } from '@/client/wallet/gifts/giftCatalog'
import { startGiftSendWatcher } from '@/client/wallet/gifts/giftWatcher'
import { eventually } from '@/standins/eventually'
import { useRoomGiftEffects } from './useRoomGiftEffects'

vi.mock('@/client/wallet/gifts/giftApi')

const bridge = installFakeAppBridge()
startGiftSendWatcher()

let scope = effectScope()
beforeEach(() => {
  scope = effectScope()
})
afterEach(() => scope.stop())

function openRoom() {
  const group = ref('a')
  const queue = scope.run(() => useRoomGiftEffects(group))
  const give = (from: string, groupID: string, seq: number, gift_catalog_id = 1) => {
    const gift = {
      gift_catalog_id,
      name: '玫瑰',
      anim_url: 'http://127.0.0.1:9/told',
      play_mode: 3,
    }
    const data = { gift, sender: { uid: 7 }, receiver: { uid: 8 }, quantity: 1 }
    const signal = JSON.stringify({ type: 'voice_room_update', event: 'gift_send', data, seq })
    const message = { type: 'TIMCustomElem', payload: { data: signal }, from, groupID }
    bridge.emit('im', 'onEvent', { type: ImEventType.MESSAGE_RECEIVED, data: [message] })
  }
  return { group, give, items: () => queue?.value.items.value ?? [] }
}

test('each room plays its own gifts, and each of them once', async () => {
  const { group, give, items } = openRoom()
  const shown = () => items().map(({ id }) => id)
  for (const [place, seq] of [
    ['a', 1],
    ['a', 1],
    ['b', 2],
  ] as const)
    give('administrator', place, seq)
  expect(shown()).toEqual(['1'])
  group.value = 'b'
  await nextTick()
  expect(shown()).toEqual(['2'])
  group.value = 'a'
  await nextTick()
  expect(shown()).toEqual([])
})

test('the server’s word plays as told, a giver’s plays what is on offer', async () => {
  const offered = (gift_catalog_id: number) => ({
    gift_catalog_id,
    name: '玫瑰',
    anim_url: `http://127.0.0.1:9/${gift_catalog_id}`,
    play_mode: 2,
  })
  // Pages are shorter than asked for, and the one after the last repeats it.
  vi.mocked(getGiftCatalog).mockImplementation(async ({ page = 1 }) => [offered(Math.min(page, 3))])
  const { give, items } = openRoom()
  // A read that fails neither keeps later gifts waiting for long, nor is repeated for each of them.
  vi.mocked(getGiftCatalog).mockRejectedValueOnce(new Error('no line'))
  for (const seq of [4, 5]) {
    give('t_7', 'a', seq, 2)
    await readGiftCatalog.settled()
  }
  expect(getGiftCatalog).toHaveBeenCalledOnce()
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 3000)
  for (const gift of [99, 3, 1]) give('t_7', 'a', gift, gift)
  give('administrator', 'a', 100, 99)
  await eventually(() => expect(items()).toHaveLength(3))
  expect(items().map(({ id, url, playMode }) => [id, url.slice(19), playMode])).toEqual([
    ['100', 'told', 'fullscreen'],
    ['3', '3', 'channel'],
    ['1', '1', 'channel'],
  ])
})
