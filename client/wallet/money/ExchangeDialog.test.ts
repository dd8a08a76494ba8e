// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { useAppStore } from '@/client/core/stores/app'
import { useUserStore } from '@/client/core/stores/user'
import ExchangeDialog from './ExchangeDialog.vue'
import { useCharmExchange } from './useCharmExchange'

test('coins that were spent on another device can no longer be confirmed', async () => {
  setActivePinia(createPinia())
  useAppStore().siteConfig = { ml2zs: 10 }
  const user = useUserStore()
  user.balance = { zs: 0, ml: 100, spend_zs: 0 }
  const exchange = reactive(useCharmExchange(vi.fn()))
  mount(ExchangeDialog, { props: { exchange }, attachTo: document.body })
  exchange.spending.show()
  exchange.spending.take(100)
  exchange.spending.confirming = true
  await flushPromises()
  const isDisabled = () =>
    document.querySelector<HTMLButtonElement>('[role=alertdialog] button:last-child')?.disabled
  expect(isDisabled()).toBe(false)
  user.balance = { ...user.balance, ml: 0 }
  await flushPromises()
  expect(isDisabled()).toBe(true)
})
