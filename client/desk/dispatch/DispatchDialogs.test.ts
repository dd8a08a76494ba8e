// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { request } from '@/client/core/http/request'
import { mapCsDispatchOrder } from './csRecords'
import DispatchDialogs from './DispatchDialogs.vue'
import { useDispatchDialogs } from './useDispatchDialogs'

enableAutoUnmount(afterEach)

test('a renewal that is answered late leaves the dialog of the next order alone', async () => {
  setActivePinia(createPinia())
  const [first, next] = ['LM1', 'LM2'].map((order_no) =>
    mapCsDispatchOrder({ order_no, club_id: 1, status: 2, quantity: 1, price: 30 }),
  ) as [ReturnType<typeof mapCsDispatchOrder>, ReturnType<typeof mapCsDispatchOrder>]
  const dialogs = useDispatchDialogs({ items: shallowRef([]), load: async () => {} })
  vi.spyOn(request, 'get').mockResolvedValue({})
  let answer = () => {}
  vi.spyOn(request, 'post').mockReturnValue(
    new Promise((resolve) => {
      answer = () => resolve({ quantity: 0.5, unit: '局' })
    }),
  )
  mount(DispatchDialogs, { props: { dialogs, clubId: 1 }, attachTo: document.body })
  const submit = () =>
    [...document.querySelectorAll('footer button')].at(-1) as HTMLButtonElement | undefined

  dialogs.renew(first)
  await flushPromises()
  submit()?.click()
  await flushPromises()
  expect(submit()?.textContent).toContain('提交中')
  dialogs.close('renew')
  dialogs.renew(next)
  await flushPromises()
  expect(submit()?.textContent).toContain('提交续单')
  answer()
  await flushPromises()
  expect(dialogs.dialog.value).toBe('renew')
})
