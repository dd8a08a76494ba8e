import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { checkOrderBuyer } from './buyerCheck'
import { acceptRefundNegotiation, rejectRefundNegotiation } from './orderRoomApi'
import { useOrderRoomStore } from './state/store'
import { useNegotiationPrompt } from './useNegotiationPrompt'

vi.mock('./buyerCheck')
vi.mock('./orderRoomApi')
vi.mock('@/client/core/http/toast')

let prompt: ReturnType<typeof useNegotiationPrompt>
beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(checkOrderBuyer).mockResolvedValue('verified')
  vi.mocked(acceptRefundNegotiation).mockResolvedValue(null)
  prompt = effectScope().run(useNegotiationPrompt) as typeof prompt
})

const settled = () => new Promise((resolve) => setTimeout(resolve))
function offer(negotiation_id: number) {
  const terms = { nickname: '星野辰', content: '', refund_amount: 50, share_amount: 100 }
  const negotiation = { negotiation_id, order_no: `O${negotiation_id}`, uid: 2, ...terms }
  useOrderRoomStore().currentOrderNegotiation = negotiation
  return settled()
}

test('an offer that was put off stays away until another one comes', async () => {
  await offer(1)
  expect(prompt.isAsked.value).toBe(true)
  prompt.snooze()
  await offer(1)
  expect(prompt.isAsked.value).toBe(false)
  await offer(2)
  expect(prompt.isAsked.value).toBe(true)
})

test('who the buyer of an earlier order is says nothing of the next', async () => {
  let answer = (_: 'verified') => {}
  vi.mocked(checkOrderBuyer)
    .mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    .mockResolvedValueOnce('forbidden')
  await offer(1)
  await offer(2)
  answer('verified')
  await settled()
  expect(prompt.isAsked.value).toBe(false)
})

test('a buyer whose order could not be read at first is asked later', async () => {
  vi.useFakeTimers()
  vi.mocked(checkOrderBuyer).mockResolvedValueOnce('unavailable')
  void offer(1)
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  expect(prompt.isAsked.value).toBe(true)
})

test.each([
  ['verified', null, false, '已同意协商退款'],
  ['verified', new Error('服务器繁忙'), true, '服务器繁忙'],
  ['unavailable', null, true, '订单信息校验失败，请稍后重试'],
  ['forbidden', null, false, '仅下单用户可处理协商'],
] as const)(
  'agreeing when the buyer is %s and the server answers %o',
  async (check, failure, isAsked, toast) => {
    await offer(1)
    vi.mocked(checkOrderBuyer).mockResolvedValue(check)
    if (failure) vi.mocked(acceptRefundNegotiation).mockRejectedValue(failure)
    await prompt.accept()
    expect(prompt.isAsked.value).toBe(isAsked)
    expect(vi.mocked(showToast).mock.lastCall?.[0]).toBe(toast)
    expect(vi.mocked(acceptRefundNegotiation).mock.calls.length).toBe(check === 'verified' ? 1 : 0)
  },
)

test('an answer that comes after the next offer leaves that one open', async () => {
  await offer(1)
  prompt.startRejecting()
  prompt.reply.value = ' 不用啦 '
  vi.mocked(rejectRefundNegotiation).mockImplementation(() => offer(2))
  await prompt.reject()
  const [sent] = vi.mocked(rejectRefundNegotiation).mock.lastCall ?? []
  expect(sent).toEqual({ negotiation_id: 1, reply: '不用啦' })
  expect([prompt.isAsked.value, prompt.rejecting.value]).toEqual([true, false])
})

test.each([
  ['agreed to when the room has heard of it', 1, ['已同意协商退款', 'success']],
  ['not agreed to when the room was only left', 0, ['网络异常', 'error']],
])('a refund whose answer gets lost is %s', async (_, answeredNegotiationId, toast) => {
  await offer(1)
  vi.useFakeTimers()
  vi.mocked(acceptRefundNegotiation).mockImplementation(async () => {
    const told = { currentOrderNegotiation: null, answeredNegotiationId }
    setTimeout(() => useOrderRoomStore().$patch(told), 500)
    throw new Error('网络异常')
  })
  const accepted = prompt.accept()
  await vi.runAllTimersAsync()
  await accepted
  vi.useRealTimers()
  expect(vi.mocked(showToast).mock.calls).toEqual([toast])
})
