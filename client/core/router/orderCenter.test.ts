import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import type { LocationQuery } from 'vue-router'
import { useUserStore } from '../stores/user'
import { clearOrderNoQuery, orderCenterLocationFor, resolveDefaultOrderTab } from './orderCenter'

test.each<[type?: string, id?: string, role?: string, query?: object]>([
  ['talent_order', 'LM1', ' USER ', { tab: 'my-order', orderNo: 'LM1' }],
  ['talent_order', undefined, 'talent', { tab: 'my-complete' }],
  ['exam_order', ' ', 'user', { tab: 'exam-order' }],
  ['order', ' LM2 ', undefined, { tab: 'my-order', orderNo: 'LM2' }],
  ['voice_room', 'LM3', undefined, { orderNo: 'LM3' }],
  [undefined, undefined, undefined, {}],
])('%s %s %s leads to %o', (type, id, role, query) =>
  expect(orderCenterLocationFor(type, id, role)).toEqual({ path: '/orders', query }),
)

test('talents begin with the orders they serve', () => {
  setActivePinia(createPinia())
  expect(resolveDefaultOrderTab()).toBe('my-order')
  useUserStore().profile = { uid: 1, club: { id: 3 } } as never
  expect(resolveDefaultOrderTab()).toBe('my-complete')
})

test.each<[LocationQuery, LocationQuery | undefined]>([
  [{ orderNo: 'LM1', tab: 'my-order' }, { tab: 'my-order' }],
  [{ orderNo: ' ', tab: 'my-order' }, undefined],
  [{ tab: 'my-order' }, undefined],
])('the address with %o goes on as %o', async (query, rest) => {
  const router = { replace: vi.fn() }
  await clearOrderNoQuery(router, query, '/orders')
  expect(router.replace.mock.calls).toEqual(rest ? [[{ path: '/orders', query: rest }]] : [])
})
