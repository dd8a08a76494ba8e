// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { useUserStore } from '@/client/core/stores/user'
import { flashMainWindow } from '@/client/core/window/flashMainWindow'
import GiftTipHost from './GiftTipHost.vue'
import { onGiftSent } from './giftWatcher'

vi.mock('./giftWatcher')
vi.mock('@/client/core/window/flashMainWindow')

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  setActivePinia(createPinia())
})
afterEach(() => vi.useRealTimers())

test('the user is told of their own gifts only, and of each for five seconds', async () => {
  useUserStore().$patch({ profile: { uid: 8 } })
  mount(GiftTipHost)
  const arrive = (uid: unknown, name: string) => {
    const payload = { gift: { gift_catalog_id: 1, name }, sender: {}, receiver: { uid } }
    vi.mocked(onGiftSent).mock.lastCall?.[0]({
      payload: { ...payload, quantity: '2' },
      fromServer: true,
    } as never)
    return nextTick()
  }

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
