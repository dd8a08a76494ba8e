// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { useUserStore } from '@/client/core/stores/user'
import { flashMainWindow } from '@/client/core/window/flashMainWindow'
import GiftTipHost from './GiftTipHost.vue'
import { findGift } from './giftCatalog'
import { onGiftSent } from './giftWatcher'

vi.mock('./giftCatalog')
vi.mock('./giftWatcher')
vi.mock('@/client/core/window/flashMainWindow')

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  setActivePinia(createPinia())
  useUserStore().$patch({ profile: { uid: 8 } })
  mount(GiftTipHost)
})
afterEach(() => vi.useRealTimers())

async function arrive(uid: unknown, name: string, from: object = { fromServer: true }) {
  const payload = { gift: { gift_catalog_id: 1, name }, sender: {}, receiver: { uid } }
  const event = { payload: { ...payload, quantity: '2' }, ...from }
  vi.mocked(onGiftSent).mock.lastCall?.[0](event as never)
  await flushPromises()
}

test('the user is told of their own gifts only, and of each for five seconds', async () => {
  await arrive(9, '奶茶')
  await arrive(undefined, '奶茶')
  expect(document.body.textContent).toBe('')
  await arrive('t_8', '奶茶')
  expect(document.body.textContent).toContain('神秘人 送给 您')
  vi.advanceTimersByTime(4000)
  await arrive(8, '星愿瓶')
  vi.advanceTimersByTime(4999)
  await nextTick()
  expect(document.body.textContent).toContain('星愿瓶 × 2')
  vi.advanceTimersByTime(1)
  await nextTick()
  expect(document.querySelector('aside')).toBe(null)
  expect(flashMainWindow).toHaveBeenCalledTimes(2)
})

test('nobody but the server can say what a gift is called', async () => {
  vi.mocked(findGift).mockResolvedValue({ gift_catalog_id: 1, name: '玫瑰' })
  await arrive(8, '红包', {})
  expect(document.querySelector('aside')).toBe(null)
  await arrive(8, '红包', { groupId: 'room' })
  expect(document.body.textContent).toContain('玫瑰 × 2')
  vi.mocked(findGift).mockResolvedValue(undefined)
  vi.advanceTimersByTime(5000)
  await arrive(8, '红包', { groupId: 'room' })
  expect(document.querySelector('aside')).toBe(null)
})
