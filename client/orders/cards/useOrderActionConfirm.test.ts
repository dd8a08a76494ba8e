import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { request } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import type { OrderListKind } from '@/client/ordering/domain/orderStatus'
import { mapOrderRow } from '../records/rows'
import type { OrderActionKind } from './actionMeta'
import { useOrderActionConfirm } from './useOrderActionConfirm'

vi.mock('@/client/core/http/request')
vi.mock('@/client/core/http/toast')

const post = vi.mocked(request.post)
beforeEach(() => {
  setActivePinia(createPinia())
  vi.clearAllMocks()
  post.mockResolvedValue(null)
  vi.mocked(request.get).mockResolvedValue([])
})

/** The order SO1 in its list, for which an action is asked. */
function ask(kind: OrderListKind, action: OrderActionKind, status?: number) {
  const order = { order_no: 'SO1', detail: { status } }
  const orderList = ref(status === undefined ? [] : [mapOrderRow(order, kind)])
  const onSuccess = vi.fn()
  const confirm = useOrderActionConfirm({ activeTab: ref(kind), orderList, onSuccess })
  confirm.openConfirm(action, 'SO1')
  return { ...confirm, orderList, onSuccess }
}

test.each<[OrderListKind, OrderActionKind, status: number, path: string, body?: object]>([
  ['my-complete', 'accept', 0, '/talent/acceptOrder'],
  ['my-complete', 'refuse', 0, '/talent/refuseOrder'],
  ['my-complete', 'endService', 1, '/talent/endService', { endRole: 'talent' }],
  ['my-order', 'endService', 1, '/talent/endService', { endRole: 'user' }],
  ['my-order', 'cancel', 0, '/talent/cancelOrder'],
  ['exam-order', 'cancel', 0, '/exam/cancelOrder'],
  ['examiner-order', 'accept', 0, '/exam/acceptOrder'],
  ['examiner-order', 'refuse', 0, '/exam/refuseOrder'],
  ['examiner-order', 'examReviewPass', 1, '/exam/examinerReview', { pass: 1 }],
  ['examiner-order', 'examReviewFail', 1, '/exam/examinerReview', { pass: 2 }],
])('in %s "%s" calls %4$s', async (kind, action, status, path, body) => {
  const { confirmOpen, handleConfirmAction, onSuccess } = ask(kind, action, status)
  await handleConfirmAction()
  expect(post.mock.calls.map(([to, sent]) => [to, sent])).toEqual([
    [path, { order_no: 'SO1', ...body }],
  ])
  expect(confirmOpen.value).toBe(false)
  expect(onSuccess).toHaveBeenCalledOnce()
  expect(vi.mocked(showToast).mock.calls.filter(([text]) => text)).toHaveLength(1)
})

test.each<[OrderListKind, OrderActionKind, status: number | undefined, text: string]>([
  ['exam-order', 'cancel', 1, '仅待接单状态的考试订单可取消'],
  ['my-order', 'cancel', 1, '仅待确认或待接单状态的订单可取消'],
  ['my-complete', 'accept', undefined, '仅待接单状态的订单可操作'],
  ['my-complete', 'endService', 2, '仅已接单状态的订单可结束服务'],
  ['exam-order', 'endService', 1, ''],
  ['examiner-order', 'endService', undefined, ''],
  ['examiner-order', 'examReviewPass', 4, '仅考试中状态的订单可评审'],
])('in %s "%s" comes too late at %s: "%s"', async (kind, action, status, text) => {
  const { confirmOpen, handleConfirmAction } = ask(kind, action, status)
  await handleConfirmAction()
  expect(post).not.toHaveBeenCalled()
  expect(showToast).toHaveBeenCalledWith(text, 'error')
  expect(confirmOpen.value).toBe(false)
})

test('a refused action can be tried again, and a second press while it runs does nothing', async () => {
  const { confirmOpen, handleConfirmAction, onSuccess } = ask('my-complete', 'accept', 0)
  post.mockRejectedValueOnce(new Error('订单已处理'))
  await Promise.all([handleConfirmAction(), handleConfirmAction()])
  expect(post).toHaveBeenCalledOnce()
  expect([confirmOpen.value, onSuccess.mock.calls.length]).toEqual([true, 0])

  await handleConfirmAction()
  expect(onSuccess).toHaveBeenCalledOnce()
})
