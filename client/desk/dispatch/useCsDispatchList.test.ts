// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick } from 'vue'
import { request } from '@/client/core/http/request'
import { useCsDispatchList } from './useCsDispatchList'
import { useExpiryReload } from './useExpiryReload'

vi.mock('@/client/core/http/request')
const get = vi.mocked(request.get)

/** What the server holds, newest first. */
let requests: { id: number; status?: number; expire_at?: string }[]
let orders: { order_no: string }[]

let scope: EffectScope
beforeEach(() => {
  scope = effectScope()
  vi.useFakeTimers({ now: new Date('2026-07-01T20:00:00+08:00') })
  vi.clearAllMocks()
  requests = Array.from({ length: 50 }, (_, place) => ({ id: 50 - place }))
  orders = [{ order_no: 'LM1' }, { order_no: ' ' }]
  get.mockImplementation(async (path, { params } = {}) => {
    const { page, size } = params as { page: number; size: number }
    const rows = path.endsWith('csOrderList') ? orders : requests
    return { total: rows.length, list: rows.slice((page - 1) * size, page * size) }
  })
})
afterEach(() => scope.stop())

async function open() {
  const list = scope.run(() => useCsDispatchList(() => 1)) as ReturnType<typeof useCsDispatchList>
  await list.load()
  get.mockClear()
  return list
}
const settled = () => vi.advanceTimersByTimeAsync(0)
const asked = () => get.mock.calls.map(([path, options]) => [path, options?.params])

test('a tab begins without the search that was being typed, and without the old cards', async () => {
  const list = await open()
  list.setKeyword(' 小鹿 ')
  await vi.advanceTimersByTimeAsync(299)
  list.setTab('inService')
  expect(list.items.value).toEqual([])
  await vi.advanceTimersByTimeAsync(1000)
  expect(asked()).toEqual([['/talent/csOrderList', { club_id: 1, page: 1, size: 20 }]])
  expect(list.items.value.map(({ key }) => key)).toEqual(['LM1'])
})

test('the answer for an older tab is dropped, also when it fails', async () => {
  const list = await open()
  const answers: ((rows: object) => void)[] = []
  const failures: (() => void)[] = []
  get.mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        answers.push(resolve)
        failures.push(reject)
      }),
  )
  list.setTab('inService')
  list.setTab('dispatching')
  failures[0]?.()
  await settled()
  expect([list.loading.value, list.loadError.value]).toEqual([true, ''])
  answers[1]?.({ total: 1, list: [{ id: 7 }] })
  await settled()
  expect(list.items.value.map(({ key }) => key)).toEqual(['req-7'])
})

test('a refresh keeps as much listed as was read, and the cards that have not changed', async () => {
  const list = await open()
  await list.loadMore()
  const second = list.items.value[1]
  requests = [{ id: 51 }, ...requests.filter(({ id }) => id !== 50)]
  await list.load()
  expect(list.items.value).toHaveLength(40)
  expect(list.items.value[0]?.key).toBe('req-51')
  expect(list.items.value[1]).toBe(second)
})

test('a refresh of which one page fails leaves all that is listed', async () => {
  const list = await open()
  await list.loadMore()
  get.mockRejectedValueOnce(new Error('away'))
  await list.load()
  expect([list.items.value.length, list.loadError.value]).toEqual([40, ''])
})

test('the list ends with a page that brings nothing new, or fails, until it is loaded again', async () => {
  const list = await open()
  get.mockResolvedValueOnce({ total: 50, list: requests.slice(0, 20) })
  await list.loadMore()
  expect(list.hasMore.value).toBe(false)
  await list.load()
  get.mockRejectedValueOnce(new Error('away'))
  await list.loadMore()
  expect([list.hasMore.value, list.items.value.length]).toEqual([false, 40])
  await list.load()
  expect(list.hasMore.value).toBe(true)
})

test('requests that end within ten seconds are asked about once', async () => {
  requests = [
    { id: 1, status: 0, expire_at: '2026-07-01 20:00:05' },
    { id: 2, status: 0, expire_at: '2026-07-01 20:00:10' },
    { id: 3, status: 0, expire_at: '2026-07-01 20:00:30' },
    { id: 4, status: 2, expire_at: '2026-07-01 20:00:50' },
    { id: 5, status: 0 },
  ]
  const list = await open()
  scope.run(() => useExpiryReload(list.items, list.load))
  const reloadsUntil = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(
      new Date(`2026-07-01T20:00:${seconds}+08:00`).getTime() - Date.now(),
    )
    await nextTick()
    return get.mock.calls.length
  }
  expect(await reloadsUntil(25)).toBe(1)
  expect(await reloadsUntil(35)).toBe(2)
  expect(await reloadsUntil(59)).toBe(2)
})
