// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick, reactive, ref } from 'vue'
import { request } from '@/client/core/http/request'
import { tellOrdersChanged } from '@/client/core/stores/changedOrders'
import type { OrderListKind } from '@/client/ordering/domain/orderStatus'
import type { OrderRecord } from '../records/schema'
import { useOrderCentreList } from './useOrderCentreList'
import { useOrderHighlight } from './useOrderHighlight'

const route = reactive({ path: '/orders', query: {} as Record<string, string> })
const replace = vi.fn(async ({ query }) => Object.assign(route, { query }))
let leave = () => {}
vi.mock('vue-router', () => ({
  useRoute: () => route,
  useRouter: () => ({ replace }),
  onBeforeRouteLeave(guard: () => void) {
    leave = guard
  },
}))
vi.mock('@/client/core/http/request')

/** What the server holds, newest first. */
let orders: OrderRecord[]
let rooms: Record<string, number>
const get = vi.mocked(request.get)

let scope: EffectScope
afterEach(() => scope.stop())
beforeEach(() => {
  scope = effectScope()
  vi.useFakeTimers()
  vi.clearAllMocks()
  route.query = {}
  rooms = {}
  get.mockImplementation(async (path, { params } = {}) => {
    const { page, size, order_no } = params as { page: number; size: number; order_no: string }
    if (path === '/user/orderDetail') {
      return { detail: [{ status: 1 }], room_id: rooms[order_no] }
    }
    return { list: orders.slice((page - 1) * size, page * size) }
  })
})

const waiting = (count: number): OrderRecord[] =>
  Array.from({ length: count }, (_, place) => ({ order_no: `SO${place}`, detail: { status: 0 } }))

const open = (initialTab: OrderListKind) =>
  scope.run(() => useOrderCentreList({ scrollAreaRef: ref(null), initialTab })) as ReturnType<
    typeof useOrderCentreList
  >
const asked = () => get.mock.calls.map(([, options]) => options?.params)
const settled = () => vi.advanceTimersByTimeAsync(0)

test('typing asks once, after a pause, and blanks ask for nothing', async () => {
  orders = []
  const list = open('exam-order')
  list.setKeywordInput('123')
  await vi.advanceTimersByTimeAsync(300)
  list.setKeywordInput('1234 ')
  await vi.advanceTimersByTimeAsync(400)
  list.setKeywordInput('1234')
  await vi.advanceTimersByTimeAsync(400)
  expect(asked()).toEqual([{ category: 3, page: 1, size: 10, order_no: '1234' }])

  list.clearFilters()
  list.setKeywordInput('  ')
  await vi.advanceTimersByTimeAsync(400)
  list.clearFilters()
  expect(asked().slice(1)).toEqual([{ category: 3, page: 1, size: 10 }])
})

test('a filter is kept where the next list has it', () => {
  orders = []
  const list = open('my-order')
  list.setStatusFilter('2')
  list.onTabChange('my-complete')
  expect(list.statusFilter.value).toBe('2')
  list.onTabChange('shop-order')
  expect(list.statusFilter.value).toBe('all')
})

test('what was paid elsewhere shows, also when the order is new to the list', async () => {
  orders = [{ order_no: 'SO1', status: 6 }]
  const list = open('my-order')
  await list.loadPage()
  orders = [{ order_no: 'SO1', status: 1 }]
  tellOrdersChanged('SO1')
  await settled()
  expect(list.orderList.value[0]?.statusText).toBe('已下单')

  orders = [{ order_no: 'SO2' }, ...orders]
  tellOrdersChanged()
  await settled()
  expect(list.orderList.value.map(({ orderNo }) => orderNo)).toEqual(['SO2', 'SO1'])
})

test.each(['all', '2'])(
  'the order after a transferred one is listed, under "%s"',
  async (filter) => {
    orders = [{ order_no: 'SO1', status: 2 }]
    const list = open('my-order')
    list.setStatusFilter(filter)
    await list.loadPage()
    await settled()
    orders = [
      { order_no: 'SO2', status: 2 },
      ...(filter === 'all' ? [{ order_no: 'SO1', status: 7 }] : []),
    ]
    tellOrdersChanged()
    await settled()
    expect(list.orderList.value.map(({ orderNo }) => orderNo)).toContain('SO2')
  },
)

test('a new order takes nobody back to the top of a list in which one was once transferred', async () => {
  orders = Array.from({ length: 25 }, (_, place) => ({ order_no: `SO${place}`, status: 3 }))
  orders[4] = { order_no: 'SO4', status: 7 }
  const list = open('my-complete')
  for (let page = 0; page < 3; page++) await list.loadPage()
  orders = [{ order_no: 'new', status: 2 }, ...orders]
  await list.silentRefresh()
  const listed = list.orderList.value.map(({ orderNo }) => orderNo)
  expect(listed).toEqual(orders.map(({ order_no }) => order_no))
})

test('what the user did about an order far down shows on its card', async () => {
  orders = Array.from({ length: 42 }, (_, place) => ({
    order_no: `SO${place}`,
    detail: { status: 2 },
  }))
  const list = open('my-order')
  for (let page = 0; page < 5; page++) await list.loadPage()
  orders[41] = { ...orders[41], is_reviewed: 1 }
  orders = [{ order_no: 'new' }, ...orders]
  await list.refreshInPlace()
  expect(list.orderList.value.at(-1)).toMatchObject({ orderNo: 'SO41', reviewed: true })
})

test('a silent reload asks five waiting orders for their rooms', async () => {
  orders = waiting(23)
  rooms = { SO1: 88 }
  const list = open('my-order')
  for (let page = 0; page < 3; page++) await list.loadPage()
  get.mockClear()
  await list.silentRefresh()
  expect(asked()[0]).toMatchObject({ page: 1, size: 23 })
  expect(asked()).toHaveLength(1 + 5)
  expect(list.orderList.value.slice(0, 2)).toMatchObject([
    { detailStatus: 1, roomId: 0 },
    { detailStatus: 1, roomId: 88 },
  ])

  // The list itself still knows nothing of it.
  await list.silentRefresh()
  expect(list.orderList.value[1]).toMatchObject({ detailStatus: 1, roomId: 88 })
})

test('a silent reload that the user overtakes changes nothing', async () => {
  orders = waiting(3)
  const list = open('my-order')
  await list.loadPage()
  const reload = list.silentRefresh()
  orders = [{ order_no: 'SO9' }]
  list.onTabChange('exam-order')
  await reload
  await settled()
  expect(list.orderList.value.map(({ orderNo }) => orderNo)).toEqual(['SO9'])
  expect(asked().every((params) => params && 'page' in params)).toBe(true)
})

test.each([
  ['SO21', 3, ['SO21']],
  ['gone', 3, []],
])(
  'the order "%s" is looked for on %i pages, then leaves the address',
  async (orderNo, pages, shown) => {
    orders = waiting(23)
    route.query = { tab: 'my-order', orderNo }
    const scrollTo = vi.fn()
    const list = open('my-order')
    scope.run(() => useOrderHighlight(() => route.query.orderNo ?? '', list, scrollTo))
    await vi.advanceTimersByTimeAsync(1300)
    expect(asked()).toHaveLength(pages)
    expect(scrollTo.mock.calls.flat()).toEqual(shown)
    expect(route.query).toEqual({ tab: 'my-order' })
  },
)

test('whoever goes to another page is not called back by the address', async () => {
  orders = waiting(3)
  route.query = { orderNo: 'SO1' }
  const list = open('my-order')
  scope.run(() => useOrderHighlight(() => route.query.orderNo ?? '', list, vi.fn()))
  await settled()
  leave()
  await vi.advanceTimersByTimeAsync(1300)
  expect(replace).not.toHaveBeenCalled()
})

test('a page that fails while an order is looked for is asked for once', async () => {
  orders = waiting(23)
  const list = open('my-order')
  await list.loadPage()
  get.mockRejectedValue(new Error('offline'))
  scope.run(() => useOrderHighlight(() => 'SO21', list, vi.fn()))
  await vi.advanceTimersByTimeAsync(5000)
  expect(asked()).toHaveLength(2)
})

test('an order asked for is listed again though a filter and a search had left it out', async () => {
  orders = [{ order_no: 'SO1' }]
  route.query = { tab: 'my-order' }
  const list = open('my-order')
  list.setStatusFilter('3')
  list.setKeywordInput('SO2')
  await vi.advanceTimersByTimeAsync(400)
  list.orderList.value = []
  get.mockClear()
  route.query = { tab: 'my-order', orderNo: 'SO1' }
  await nextTick()
  await settled()
  expect(asked()).toEqual([{ category: 1, page: 1, size: 10 }])
})

test('an order asked for anew is looked for in its own list, loaded afresh', async () => {
  orders = waiting(3)
  route.query = { tab: 'my-order' }
  const list = open('my-order')
  list.onTabChange('shop-order')
  await settled()
  route.query = { tab: 'my-order', orderNo: 'SO1' }
  await nextTick()
  expect(list.activeTab.value).toBe('my-order')
  await settled()
  // What the list shows of it may be old.
  get.mockClear()
  Object.assign(orders[2] as OrderRecord, { detail: { status: 2 } })
  route.query = { tab: 'my-order', orderNo: 'SO2' }
  await settled()
  expect(list.orderList.value[2]?.detailStatus).toBe(2)

  orders = [{ order_no: 'new' }, ...orders]
  route.query = { tab: 'my-order', orderNo: 'new' }
  await nextTick()
  await settled()
  expect(list.orderList.value[0]?.orderNo).toBe('new')
})
