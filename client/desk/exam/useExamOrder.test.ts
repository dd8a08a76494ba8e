import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, reactive } from 'vue'
import { ApiError, request } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useExamOrder } from './useExamOrder'

vi.mock('@/client/core/http/toast')

const clubOf = (id: number) => ({ id, name: '', logo: '', talent_count: 1, games: [] })
const examiners = [
  { id: 1, nickname: '辰', online_status: 1 },
  { id: 2, nickname: '遥', online_status: 0 },
]
const levelsAt = (exam_price: number) => [
  { id: 5, exam_price },
  { id: 6 },
  { id: 7, exam_price: 101 },
]
const gamesOf = (club: number) =>
  [1, 2].map((place) => ({
    id: club * 10 + place,
    maps: [{ id: 4, levels: levelsAt(price) }],
    examiners,
  }))

let scope: EffectScope
let price: number
let placed: { order_no: string }[]
/** The answers that the server still owes, by club. */
let owed: Record<number, (failure?: Error) => void>

beforeEach(() => {
  setActivePinia(createPinia())
  vi.clearAllMocks()
  scope = effectScope()
  owed = {}
  price = 100
  placed = [{ order_no: 'LM0' }]
  vi.spyOn(request, 'get').mockImplementation((path, { params } = {}) => {
    if (path === '/user/balance') return Promise.resolve({ zs: 100 })
    if (path === '/user/orderList') return Promise.resolve({ list: placed })
    const { club_id } = params as { club_id: number }
    return new Promise((resolve, reject) => {
      const answer = (failure?: Error) => (failure ? reject(failure) : resolve(gamesOf(club_id)))
      // Whoever pays has the choice already, and asks only for its price.
      if (club_id in owed) answer()
      else owed[club_id] = answer
    })
  })
})
afterEach(() => scope.stop())

const open = () => scope.run(() => reactive(useExamOrder())) as ReturnType<typeof start>
const start = () => reactive(useExamOrder())

test('what another club examines comes too late, and so does its failure', async () => {
  const order = open()
  for (const club of [1, 2, 3]) {
    order.choose(clubOf(club), club * 10 + 2)
    void order.apply()
  }
  owed[3]?.()
  await flushPromises()
  owed[2]?.(new Error('offline'))
  owed[1]?.()
  await flushPromises()
  expect([order.gameId, order.games.length, order.loading]).toEqual([32, 2, false])
  expect(showToast).not.toHaveBeenCalled()
})

async function chooseAll() {
  const order = open()
  order.choose(clubOf(1), 99)
  void order.apply()
  owed[1]?.()
  await flushPromises()
  order.mapId = 4
  await flushPromises()
  order.levelId = 5
  order.chooseExaminer(order.examiners[0] as (typeof order.examiners)[0])
  return order
}

test('an exam is paid once, by whoever can pay it and before somebody who is there', async () => {
  const post = vi.spyOn(request, 'post').mockResolvedValue({ order_no: 'LM1' })
  const order = await chooseAll()
  expect([order.gameId, order.canSubmit]).toEqual([11, true])

  order.chooseExaminer(order.examiners[1] as (typeof order.examiners)[0])
  expect(order.examinerId).toBe(1)
  for (const unpayable of [6, 7]) {
    order.levelId = unpayable
    expect(order.canSubmit).toBe(false)
  }
  order.levelId = 5
  await Promise.all([order.submit(), order.submit()])
  expect(post.mock.calls.map(([, body]) => body)).toEqual([
    { club_id: 1, map_id: 4, level_id: 5, examiner_id: 1 },
  ])
  expect(order.step).toBe('done')
  expect(showToast).toHaveBeenLastCalledWith('考核订单已提交：LM1', 'success')
})

test('an exam whose answer is lost is ordered once it is listed', async () => {
  vi.spyOn(request, 'post').mockImplementation(async () => {
    placed = [{ order_no: 'LM1' }, ...placed]
    throw new Error('offline')
  })
  const order = await chooseAll()
  await order.submit()
  expect([order.step, order.orderNo]).toEqual(['done', 'LM1'])
})

test('nobody pays another price than the one shown', async () => {
  const post = vi.spyOn(request, 'post').mockResolvedValue(null)
  const order = await chooseAll()
  price = 90
  await order.submit()
  expect([order.fee, post.mock.calls]).toEqual([90, []])
  await order.submit()
  expect(order.step).toBe('done')
})

test('another game has its own maps and examiners, and a refused payment keeps the choice', async () => {
  vi.spyOn(request, 'post').mockRejectedValue(new ApiError(1, '考官已下线'))
  const order = await chooseAll()
  await order.submit()
  expect([order.step, order.canSubmit]).toEqual(['order', true])
  order.gameId = 12
  await flushPromises()
  expect([order.mapId, order.levelId, order.examinerId]).toEqual([undefined, undefined, undefined])
})
