import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getTalentOrderList } from '../api/talentOrder'
import { useOrderUnreadStore } from './orderUnread'

const playOrderSound = vi.hoisted(() => vi.fn())
vi.mock('../sound/useSounds', () => ({ useSounds: () => ({ playOrderSound }) }))
vi.mock('../api/talentOrder', { spy: true })
const orderList = vi.mocked(getTalentOrderList)

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
})

test('only a rise over a known count sounds', () => {
  const store = useOrderUnreadStore()
  for (const count of [2, 3, 3, -4, Number.NaN]) store.setCount(count)
  expect(playOrderSound).toHaveBeenCalledTimes(1)
  expect(store.count).toBe(0)
  store.setCount(5, { silent: true })
  expect(playOrderSound).toHaveBeenCalledTimes(1)
})

test.each([
  [{ total: 0, list: [{}, {}] }, { total: 7, list: [] }, 9],
  [{ total: 1, list: [{}] }, { total: 0, list: [] }, 1],
])('orders %o and %o make %i on the badge', async (waiting, underWay, expected) => {
  orderList.mockImplementation(async ({ status }) => (status === 0 ? waiting : underWay))
  const store = useOrderUnreadStore()
  await Promise.all([store.refreshPendingAcceptCount(), store.refreshPendingAcceptCount()])
  expect(store.count).toBe(expected)
  expect(orderList).toHaveBeenCalledTimes(2)
})

test('a failed recount keeps the count, and what was counted before rings no more', async () => {
  const store = useOrderUnreadStore()
  store.setCount(3)
  orderList.mockRejectedValue(new Error('offline'))
  await store.refreshPendingAcceptCount()
  expect(store.count).toBe(3)

  store.clearBadge()
  await store.refreshPendingAcceptCount()
  orderList.mockImplementation(async ({ status }) => ({ total: status === 0 ? 3 : 0, list: [] }))
  await store.refreshPendingAcceptCount()
  expect(store.count).toBe(3)
  expect(playOrderSound).not.toHaveBeenCalled()
})
