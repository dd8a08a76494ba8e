// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { getClubOrderFilters, getMyStoreCards } from '@/client/core/api/club'
import { getUnfinishedTalentRequests, toTalentRequest } from '@/client/core/api/talentRequest'
import { getBalance } from '@/client/core/api/user'
import { showToast } from '@/client/core/http/toast'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { type PlaceOrderFlowOptions, useClubPlaceOrderFlow } from '../request/useClubPlaceOrderFlow'
import { useSelfOrder } from './useSelfOrder'

vi.mock('@/client/core/api/club')
vi.mock('@/client/core/api/talentRequest', async (original) => ({
  ...(await original<object>()),
  getUnfinishedTalentRequests: vi.fn(),
}))
vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('../request/useClubPlaceOrderFlow')

const flow = {
  pageMode: ref('form'),
  csBlockRequest: ref<object | null>(null),
  requestDetail: ref<object | null>(null),
  companionCount: ref(1),
  bootstrapForClub: vi.fn(async () => {}),
  readRequestDetail: vi.fn(async () => {}),
  teardown: vi.fn(async () => {}),
}
const card = { user_card_id: 7, card_name: '海湾卡', balance: 900, discount: 88 }

beforeEach(() => {
  setActivePinia(createPinia())
  useAccountMemory().hydrated = true
  vi.clearAllMocks()
  vi.mocked(getClubOrderFilters).mockResolvedValue({})
  vi.mocked(getMyStoreCards).mockResolvedValue({ list: [card] })
})

function openPage() {
  const given: { options?: PlaceOrderFlowOptions } = {}
  vi.mocked(useClubPlaceOrderFlow).mockImplementation((options) => {
    given.options = options
    return flow as unknown as ReturnType<typeof useClubPlaceOrderFlow>
  })
  const scope = effectScope()
  const page = scope.run(() => useSelfOrder(1))
  if (!page || !given.options) throw new Error('No page')
  return { ...page, options: given.options, leave: () => scope.stop() }
}

test('what the customer has open is looked up although the balance is unknown', async () => {
  vi.mocked(getBalance).mockRejectedValue(new Error('offline'))
  openPage()
  await flushPromises()
  expect(flow.bootstrapForClub).toHaveBeenCalledTimes(1)
})

test('an open request waits until it is known how it was to be paid', async () => {
  useAccountMemory().hydrated = false
  openPage()
  await flushPromises()
  expect(flow.bootstrapForClub).not.toHaveBeenCalled()
  useAccountMemory().hydrated = true
  await flushPromises()
  expect(flow.bootstrapForClub).toHaveBeenCalledTimes(1)
})

test('a page that was left while it loaded begins nothing', async () => {
  const { leave } = openPage()
  leave()
  await flushPromises()
  expect(flow.bootstrapForClub).not.toHaveBeenCalled()
  expect(flow.teardown).toHaveBeenCalledTimes(1)
})

test('a quick customer goes on waiting when the page has loaded', async () => {
  flow.pageMode.value = 'waiting'
  openPage()
  await flushPromises()
  expect(flow.bootstrapForClub).not.toHaveBeenCalled()
  flow.pageMode.value = 'form'
})

test.each([
  ['by customer service', { csBlockRequest: {} }],
  ['in another club', { pageMode: 'wrong_club' }],
])('a request %s keeps the customer from ordering until it is over', async (_, open) => {
  vi.useFakeTimers()
  const looks = vi.mocked(getUnfinishedTalentRequests)
  const request = toTalentRequest({ id: 5 })
  looks.mockResolvedValueOnce({ list: request ? [request] : [], total: 1 })
  looks.mockRejectedValueOnce(new Error('offline'))
  looks.mockResolvedValue({ list: [], total: 0 })
  const { flow: shown, leave } = openPage()
  await vi.advanceTimersByTimeAsync(2000)
  flow.bootstrapForClub.mockClear()
  Object.assign(shown, open)
  await vi.advanceTimersByTimeAsync(6000)
  expect([looks.mock.calls.length, flow.bootstrapForClub.mock.calls.length]).toEqual([2, 0])
  await vi.advanceTimersByTimeAsync(3000)
  expect(flow.bootstrapForClub).toHaveBeenCalledOnce()
  leave()
  Object.assign(shown, { csBlockRequest: null, pageMode: 'form' })
  vi.useRealTimers()
})

test('nothing is published before it is known how it can be paid, and then as it was shown', async () => {
  vi.mocked(getMyStoreCards).mockRejectedValue(new Error('offline'))
  const { options, payment } = openPage()
  await flushPromises()
  expect(await options.beforeSubmit?.('publish')).toBe(false)
  expect(showToast).toHaveBeenCalledExactlyOnceWith('店存卡信息加载失败，请稍后重试', 'error')
  vi.mocked(getMyStoreCards).mockResolvedValue({ list: [card] })
  expect(await options.beforeSubmit?.('select')).toBe(true)
  expect([payment.cards, payment.paymentParams]).toEqual([[card], { pay_type: 3 }])
})

test('a discount that becomes known late is shown before it is paid', async () => {
  vi.mocked(getMyStoreCards).mockRejectedValueOnce(new Error('offline'))
  const { options, payTotal } = openPage()
  await flushPromises()
  flow.requestDetail.value = { price: 100 }
  options.onPaymentLocked?.({ pay_type: 4, user_card_id: 7 })
  expect(payTotal.value).toBe(100)
  expect(await options.beforeSubmit?.('select')).toBe(false)
  expect([payTotal.value, await options.beforeSubmit?.('select')]).toEqual([88, true])
  flow.requestDetail.value = null
})

test('a price that was raised without a signal is shown before it is paid', async () => {
  const { options, payment, payTotal } = openPage()
  await flushPromises()
  payment.selectCard(undefined)
  flow.requestDetail.value = { price: 82 }
  flow.readRequestDetail.mockImplementation(async () => {
    flow.requestDetail.value = { price: 252 }
  })
  expect(await options.beforeSubmit?.('select')).toBe(false)
  expect([payTotal.value, await options.beforeSubmit?.('select')]).toEqual([252, true])
  flow.requestDetail.value = null
})

test('a draft keeps how the request was to be paid', async () => {
  const { options, payment } = openPage()
  await flushPromises()
  const draft = options.onCaptureFormDraft?.()
  expect(draft).toMatchObject({ clubId: 1, selectedCardId: 7, payType: 4 })
  options.onPaymentLocked?.(null)
  expect(payment.selectedCardId).toBeUndefined()
  if (draft) options.onRestoreFormDraft?.(draft)
  expect(payment.selectedCardId).toBe(7)
})

test('a form that was begun is as it was after a look at another page', async () => {
  const { order, payment, leave } = openPage()
  await flushPromises()
  order.selectGame(3)
  order.form.remark = '请带麦'
  payment.selectCard(undefined)
  leave()
  // The first one is left before it has loaded.
  openPage().leave()
  const back = openPage()
  await flushPromises()
  expect([back.order.selectedGameId, back.order.form.remark]).toEqual([3, '请带麦'])
  expect(back.payment.paymentParams).toEqual({ pay_type: 3 })
})
