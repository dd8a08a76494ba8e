import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { request } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { useTalentOrderList } from './useTalentOrderList'

vi.mock('@/client/core/http/toast')

type Answer = (rows: unknown) => void
/** The loads that the server hasn't answered yet. */
let loads: { role: string; answer: Answer; fail: () => void }[]

beforeEach(() => {
  setActivePinia(createPinia())
  vi.clearAllMocks()
  loads = []
  vi.spyOn(request, 'get').mockImplementation((path, { params } = {}) => {
    if (path === '/user/orderDetail') return Promise.resolve(row('a'))
    const { role, status } = params as { role: string; status?: number }
    // The badge counts by status.
    if (status !== undefined) return Promise.resolve([])
    return new Promise((resolve, reject) => {
      loads.push({ role, answer: resolve as Answer, fail: () => reject(new Error('offline')) })
    })
  })
})

const row = (order_no: string, status = 1) => ({ order_no, status })
type Opened = ReturnType<typeof useTalentOrderList>
function open(): Opened {
  const list = effectScope().run(useTalentOrderList) as Opened
  void list.load()
  return list
}
const shown = ({ orders }: Opened) => orders.value.map(({ orderNo }) => orderNo).join()

test('a load drops the silent one on its way, and none that fails takes anything away', async () => {
  const list = open()
  void list.silentLoad()
  void list.load()
  loads[2]?.answer([row('new'), row('')])
  await flushPromises()
  loads[0]?.answer([row('first')])
  loads[1]?.answer([row('silent')])
  await flushPromises()
  expect([shown(list), list.loading.value, list.hasPendingRoom.value]).toEqual(['new', false, true])

  void list.silentLoad()
  loads[3]?.fail()
  await flushPromises()
  expect(shown(list)).toBe('new')
  void list.load()
  loads[4]?.fail()
  await flushPromises()
  expect([shown(list), list.loading.value]).toEqual(['new', false])
})

test('no card of one side stands under the other', async () => {
  const list = open()
  loads[0]?.answer([row('placed')])
  await flushPromises()
  list.activeRole.value = 'talent'
  await flushPromises()
  expect([shown(list), list.loading.value, loads[1]?.role]).toEqual(['', true, 'talent'])
})

test('an action runs once, says from which side it comes, and lists the outcome', async () => {
  const post = vi.spyOn(request, 'post').mockResolvedValue(undefined)
  const list = open()
  loads[0]?.answer([row('a'), row('b', 2)])
  await flushPromises()
  const [running, done] = list.orders.value as [Item, Item]
  await list.runAction('endService', done)
  await list.runAction('accept', running)
  expect(post).not.toHaveBeenCalled()

  void list.runAction('endService', running)
  await flushPromises()
  void list.runAction('endService', running)
  expect(post.mock.calls.map(([path, body]) => [path, body])).toEqual([
    ['/talent/endService', { order_no: 'a', endRole: 'user' }],
  ])
  loads[1]?.answer([row('a', 2)])
  await flushPromises()
  expect(list.actionLoading.value).toBe(false)
  expect(showToast).toHaveBeenLastCalledWith('已提交结束确认，等待其他成员确认', 'success')

  post.mockRejectedValue(new Error('offline'))
  await list.runAction('endService', running)
  expect([list.actionLoading.value, loads.length]).toEqual([false, 2])
})

test('a cancelled order gives its price back at once', async () => {
  vi.spyOn(request, 'post').mockResolvedValue(undefined)
  const updateBalance = vi.spyOn(useUserStore(), 'updateBalance').mockResolvedValue()
  const list = open()
  loads[0]?.answer([row('a', 0)])
  await flushPromises()
  void list.runAction('cancel', list.orders.value[0] as Item)
  await flushPromises()
  expect(updateBalance).toHaveBeenCalled()
})
type Item = Opened['orders']['value'][number]
