// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { buildPayParams } from '@/client/core/api/currency'
import type { RawRecord } from '@/client/core/api/readers'
import { getTalentOrderList } from '@/client/core/api/talentOrder'
import {
  getTalentRequestDetail,
  getUnfinishedTalentRequests,
  type TalentRequest,
} from '@/client/core/api/talentRequest'
import type { AcceptOrderHallHandlers, HallAcceptedTalent } from '@/client/core/hall/state'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { useAcceptOrderHall } from '@/client/desk/hall/useAcceptOrderHall'
import type { ClubPlaceOrderDraft } from '@/shared/settings/accountMemorySchema'
import {
  addRequestPrice,
  type CreateRequestResult,
  cancelTalentRequest,
  createTalentRequest,
  selectRequestTalents,
} from '../orderingApi'
import { useActiveRequestStore } from './activeRequestStore'
import { type PlaceOrderFlowOptions, useClubPlaceOrderFlow } from './useClubPlaceOrderFlow'

vi.mock('../orderingApi')
vi.mock('./activeRequestStore')
vi.mock('@/client/core/api/talent')
vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/api/talentRequest', async (original) => ({
  ...(await original()),
  getTalentRequestDetail: vi.fn(),
  getTalentRequestList: vi.fn(),
  getUnfinishedTalentRequests: vi.fn(),
}))
vi.mock('@/client/core/http/toast')
vi.mock('@/client/desk/hall/useAcceptOrderHall')

const minutes = 60_000
const request = { id: 7, club_id: 3, expire_at: '2024-05-01 12:20:00' }
const open = { ...request, status: 0, companion_count: 1, talents: [{ talent_uid: 5 }] }
const offline = new ApiError(-1, '网络异常')
const details = vi.mocked(getTalentRequestDetail)
const cancels = vi.mocked(cancelTalentRequest)
const toasts = () => vi.mocked(showToast).mock.calls.map(([text]) => text)

let hall: AcceptOrderHallHandlers
const joinHall = vi.fn<ReturnType<typeof useAcceptOrderHall>['joinAcceptOrderRoom']>()
const activeRequest = {
  activeRequest: null as object | null,
  startTracking: vi.fn(),
  consumeIfMatch: vi.fn(),
  bootstrap: vi.fn(),
}

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2024-05-01T04:00:00Z') })
  vi.resetAllMocks()
  localStorage.clear()
  setActivePinia(createPinia())
  joinHall.mockImplementation(async (_club, _owner, handlers) => {
    hall = handlers
  })
  vi.mocked(useAcceptOrderHall).mockReturnValue({
    joining: ref(false),
    joinAcceptOrderRoom: joinHall,
    unregisterAcceptOrderHandlers: vi.fn().mockResolvedValue(undefined),
  } as never)
  activeRequest.activeRequest = null
  vi.mocked(useActiveRequestStore).mockReturnValue(activeRequest as never)
  details.mockResolvedValue(open)
  vi.mocked(selectRequestTalents).mockResolvedValue({})
  unfinished(request)
})
afterEach(() => vi.useRealTimers())

const passed = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const unfinished = (...list: object[]) =>
  vi
    .mocked(getUnfinishedTalentRequests)
    .mockResolvedValue({ total: 0, list: list as TalentRequest[] })

const form = { companionTypeId: 1, genderId: 2, quantity: 2.4, remark: '', needAudio: true }
const flowOf = (options: Partial<PlaceOrderFlowOptions> = {}) =>
  useClubPlaceOrderFlow({ clubId: 3, form: { ...form, serviceId: 9 }, ...options })

/** A flow that waits for request 7, which the talent 5 has taken. */
async function waiting(options?: Partial<PlaceOrderFlowOptions>) {
  const flow = flowOf(options)
  await flow.bootstrapForClub()
  expect([flow.pageMode.value, flow.requestRemainingSeconds.value]).toEqual(['waiting', 1200])
  return flow
}

/** The next detail comes when it is released. */
function heldDetail() {
  let release = (_: RawRecord) => {}
  details.mockReturnValueOnce(new Promise((resolve) => (release = resolve)))
  return async (answer: RawRecord) => {
    release(answer)
    await passed()
  }
}

test('a page that is gone neither counts down nor cancels', async () => {
  const flow = await waiting()
  const release = heldDetail()
  await passed(3000)
  await flow.teardown()
  await release(open)
  expect(vi.getTimerCount()).toBe(0)
  await passed(30 * minutes)
  expect(cancels).not.toHaveBeenCalled()
})

test('a page that is left while it starts waits for nothing', async () => {
  let answer = (_: { total: number; list: TalentRequest[] }) => {}
  vi.mocked(getUnfinishedTalentRequests).mockReturnValueOnce(
    new Promise((resolve) => (answer = resolve)),
  )
  const flow = flowOf()
  const start = flow.bootstrapForClub()
  await flow.teardown()
  answer({ total: 1, list: [request as TalentRequest] })
  await start
  expect([joinHall.mock.calls.length, vi.getTimerCount()]).toEqual([0, 0])

  await flow.bootstrapForClub()
  expect(flow.pageMode.value).toBe('waiting')
})

test('a detail that comes after the payment leaves the success on the screen', async () => {
  const flow = await waiting()
  flow.toggleSelectTalent(5)
  const release = heldDetail()
  await passed(3000)
  vi.mocked(selectRequestTalents).mockResolvedValue({ order_no: 'LM1', total_price: 180 })
  await flow.confirmSelectTalents()
  await release({ ...open, status: 1 })
  expect([flow.pageMode.value, flow.successOrderNo.value, flow.successTotalPrice.value]).toEqual([
    ...['success', 'LM1', '180'],
  ])
  expect(vi.getTimerCount()).toBe(0)
})

test.each([0, 1])(
  'a payment that begins when time runs out decides, at status %d',
  async (status) => {
    const flow = await waiting()
    flow.toggleSelectTalent(5)
    await passed(20 * minutes - 1000)
    let see = (_: RawRecord) => {}
    details.mockReturnValue(new Promise((resolve) => (see = resolve)))
    await passed(1000)
    let answer = (_: object) => {}
    vi.mocked(selectRequestTalents).mockReturnValue(new Promise((resolve) => (answer = resolve)))
    const paying = flow.confirmSelectTalents()
    see({ ...open, status })
    await passed(minutes)
    answer({ order_no: 'LM1' })
    await paying
    expect([cancels.mock.calls, toasts(), flow.pageMode.value]).toEqual([[], [], 'success'])
  },
)

test('an order that is paid while the request is cancelled stays in sight', async () => {
  const flow = await waiting()
  flow.toggleSelectTalent(5)
  let answer = () => {}
  cancels.mockReturnValue(new Promise((resolve) => (answer = () => resolve(undefined))))
  await passed(20 * minutes)
  vi.mocked(selectRequestTalents).mockImplementation(async () => {
    answer()
    await passed()
    return { order_no: 'LM1' }
  })
  await flow.confirmSelectTalents()
  expect([toasts(), flow.pageMode.value]).toEqual([[], 'success'])
})

test('a request that the customer cancels when time runs out does not come back', async () => {
  const flow = await waiting()
  await passed(20 * minutes - 1000)
  let see = (_: RawRecord) => {}
  details.mockReturnValue(new Promise((resolve) => (see = resolve)))
  await passed(1000)
  await flow.cancelRequest()
  see(open)
  await passed(minutes)
  expect([flow.currentRequestId.value, flow.pageMode.value]).toEqual([0, 'form'])
  expect(cancels).toHaveBeenCalledOnce()
})

test('a talent who withdrew stays away until they take the request again', async () => {
  const flow = await waiting()
  const uids = () => flow.acceptedTalents.value.map(({ talentUid }) => talentUid)
  flow.toggleSelectTalent(5)
  const release = heldDetail()
  await passed(3000)
  hall.onCancelAccept?.({ request_id: 7, talent_uid: 5 })
  await release(open)
  expect([uids(), flow.selectedCount.value]).toEqual([[], 0])
  await passed(3000)
  expect(uids()).toEqual([5])

  hall.onCancelAccept?.({ request_id: 7, talent_uid: 5 })
  for (const request_id of [8, 7, 7]) {
    hall.onAccept?.({ request_id, talent_uid: 5 } as HallAcceptedTalent)
  }
  expect(uids()).toEqual([5])
})

const refusal = new ApiError(1, '系统维护')
test.each([
  ['works at once', [], [0], '需求超时未确认，已自动取消', 'form'],
  ['gets no answer twice', [offline, offline], [0, 5, 20], '需求超时未确认，已自动取消', 'form'],
  ['never gets one', Array(4).fill(offline), [0, 5, 20], '网络异常，请手动取消', 'waiting'],
  ['is refused', [refusal], [0], '系统维护，请手动取消', 'waiting'],
])('an automatic cancel that %s', async (_, failures, seconds, toast, mode) => {
  const flow = await waiting()
  const start = Date.now() + 20 * minutes
  const tries: number[] = []
  cancels.mockImplementation(async () => {
    tries.push((Date.now() - start) / 1000)
    if (failures[tries.length - 1]) throw failures[tries.length - 1]
  })
  await passed(25 * minutes)
  expect(tries).toEqual(seconds)
  expect([toasts(), flow.pageMode.value]).toEqual([[toast], mode])
})

test('a request that has got more time is not cancelled', async () => {
  const flow = await waiting()
  details.mockRejectedValue(offline)
  await passed(20 * minutes - 1000)
  details.mockResolvedValue({ ...open, expire_at: '2024-05-01 12:30:00' })
  await passed(1000)
  expect(cancels).not.toHaveBeenCalled()
  expect(flow.requestRemainingSeconds.value).toBe(600)
})

test.each([
  ['works', undefined, open, [''], 'form'],
  ['is refused', refusal, open, ['系统维护'], 'waiting'],
  ['comes too late', refusal, { status: 3 }, ['需求单已结束，无需重复取消'], 'form'],
  ['finds an order', refusal, { status: 1 }, ['需求单已完成'], 'form'],
  [
    'was done before',
    new ApiError(1, '需求单已取消'),
    offline,
    ['需求单已结束，无需重复取消'],
    'form',
  ],
])('a cancel by the customer that %s', async (_, failure, seen, told, mode) => {
  const flow = await waiting()
  if (seen instanceof Error) details.mockRejectedValue(seen)
  else details.mockResolvedValue(seen)
  if (failure) cancels.mockRejectedValue(failure)
  await flow.cancelRequest()
  expect([toasts(), flow.pageMode.value, flow.cancelling.value]).toEqual([told, mode, false])
})

const block = { ...request, cs_uid: 4 }
test.each([
  ['none', [], 'form', 1],
  ['one of another club', [{ ...request, club_id: 4 }], 'wrong_club', 0],
  ['one of customer service', [block, request], 'form', 0],
])('a customer with %s of unfinished requests', async (_, list, mode, joined) => {
  unfinished(...list)
  const flow = flowOf()
  await flow.bootstrapForClub()
  expect([flow.pageMode.value, joinHall.mock.calls.length]).toEqual([mode, joined])
  if (!list.includes(block)) return
  await flow.submitRequest()
  expect(toasts()).toEqual(['客服已代下单，请耐心等待客服下单完成'])
  expect(createTalentRequest).not.toHaveBeenCalled()
})

const draft = { clubId: 3, selectedCardId: 8, payType: 4 } as ClubPlaceOrderDraft
const wholeDraft = {
  ...{ selectedGameId: 1, selectedModeId: '', selectedLevelId: '', selectedServiceId: '' },
  ...{ companionTypeId: 1, genderId: 0, quantity: 1, remark: '', serviceId: 9 },
  ...draft,
}
const byCard = { paymentParams: buildPayParams(8), onCaptureFormDraft: () => wholeDraft }

test('a request is paid the way it was published, even after a restart', async () => {
  vi.mocked(createTalentRequest).mockResolvedValue({
    ...{ request_id: 7, expire_at: request.expire_at, need_audio: 1, audio_room_id: 70 },
  })
  const published = flowOf(byCard)
  await published.submitRequest()
  expect(vi.mocked(createTalentRequest).mock.lastCall?.[0]).toEqual({
    ...{ service_id: 9, companion_type: 1, talent_gender: '2', quantity: 2, need_audio: 1 },
    ...{ remark: undefined, pay_type: 4, user_card_id: 8 },
  })
  expect([published.audioRoomId.value, published.submitting.value]).toEqual([70, false])
  await published.teardown()

  const onPaymentLocked = vi.fn()
  const resumed = await waiting({ paymentParams: buildPayParams(), onPaymentLocked })
  expect(onPaymentLocked).toHaveBeenLastCalledWith(buildPayParams(8))
  resumed.toggleSelectTalent(5)
  await resumed.confirmSelectTalents([], [], 6)
  expect(vi.mocked(selectRequestTalents).mock.lastCall?.[0]).toEqual({
    ...{ request_id: 7, talent_uids: '5', pay_type: 4, user_card_id: 8, coupon_id: 6 },
  })
  expect(useAccountMemory().memory.clubPlaceOrderDraft).toBeNull()
})

test('a request published while the page closes is followed elsewhere', async () => {
  let answer = (_: CreateRequestResult) => {}
  vi.mocked(createTalentRequest).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const flow = flowOf(byCard)
  const publishing = flow.submitRequest()
  await passed()
  // The client itself may end now.
  expect(useAccountMemory().memory.clubPlaceOrderDraft).toEqual(wholeDraft)
  await flow.teardown()
  answer({ request_id: 7, expire_at: '', need_audio: 0, audio_room_id: 0 })
  await publishing
  expect(activeRequest.startTracking.mock.lastCall?.[0]).toMatchObject({ id: 7, club_id: 3 })
  expect(useAccountMemory().memory.clubPlaceOrderDraft).toEqual(wholeDraft)
  expect([flow.pageMode.value, vi.getTimerCount()]).toEqual(['form', 0])
})

test.each([
  ['at once', [request], []],
  ['by the next try', [], ['网络异常', '您已有进行中的需求单']],
])('a request whose answer was lost is found %s, and paid as published', async (_, found, told) => {
  vi.mocked(createTalentRequest)
    .mockRejectedValueOnce(offline)
    .mockRejectedValueOnce(new ApiError(1, '您已有进行中的需求单'))
  unfinished(...found)
  const onPaymentLocked = vi.fn()
  const flow = flowOf({ ...byCard, onPaymentLocked })
  const publishing = flow.submitRequest()
  await passed(6000)
  await publishing
  unfinished(request)
  if (!found.length) await flow.submitRequest()
  expect([flow.pageMode.value, flow.currentRequestId.value, toasts()]).toEqual(['waiting', 7, told])
  expect(onPaymentLocked.mock.calls).toEqual([[buildPayParams(8)]])
})

test('a refused request leaves the way in which an open one is to be paid', async () => {
  const earlier = { ...wholeDraft, clubId: 4, payType: 3 }
  useAccountMemory().patch({ clubPlaceOrderDraft: earlier })
  vi.mocked(createTalentRequest).mockRejectedValue(new ApiError(1, '余额不足'))
  await flowOf(byCard).submitRequest()
  expect(useAccountMemory().memory.clubPlaceOrderDraft).toEqual(earlier)
})

test('whoever leaves while the payment is on its way hears of the order', async () => {
  const flow = await waiting()
  flow.toggleSelectTalent(5)
  vi.mocked(selectRequestTalents).mockImplementation(async () => {
    await flow.teardown()
    return { order_no: 'LM1' }
  })
  await flow.confirmSelectTalents()
  expect([toasts(), flow.pageMode.value]).toEqual([['下单成功：LM1'], 'waiting'])
})

test.each([
  ['is refused', new ApiError(1, '余额不足'), 0, ['余额不足'], 'waiting'],
  ['is lost', offline, 0, ['网络异常'], 'waiting'],
  ['is lost after the order was placed', offline, 1, [], 'success', 'LM1'],
  ['is lost like the order after it', offline, 1, ['需求单已完成'], 'form'],
])('a payment that %s', async (_, failure, status, told, mode, order_no = '') => {
  vi.mocked(getTalentOrderList).mockResolvedValue({ total: 1, list: [{ order_no }] })
  const flow = await waiting()
  flow.toggleSelectTalent(5)
  vi.mocked(selectRequestTalents).mockImplementation(async () => {
    details.mockResolvedValue({ ...open, status })
    throw failure
  })
  const paying = [flow.confirmSelectTalents(), flow.confirmSelectTalents()]
  await passed(6000)
  await Promise.all(paying)
  expect([toasts(), flow.pageMode.value]).toEqual([told, mode])
  expect(flow.successOrderNo.value).toBe(order_no)
  expect(selectRequestTalents).toHaveBeenCalledOnce()
  expect(flow.selectedCount.value).toBe(mode === 'form' ? 0 : 1)
})

test.each([
  [{ status: 2 }, '需求单已结束', true],
  [{ status: 1 }, '需求单已完成', false],
])('a request that ends as %o', async (end, toast, isRestored) => {
  useAccountMemory().patch({ clubPlaceOrderDraft: wholeDraft })
  const [onRestoreFormDraft, onResetForm] = [vi.fn(), vi.fn()]
  const flow = await waiting({ onRestoreFormDraft, onResetForm })
  details.mockResolvedValue(end)
  await passed(3000)
  expect([toasts(), flow.pageMode.value, vi.getTimerCount()]).toEqual([[toast], 'form', 0])
  expect(onRestoreFormDraft.mock.calls).toEqual(isRestored ? [[wholeDraft]] : [])
  expect(onResetForm).toHaveBeenCalledTimes(isRestored ? 0 : 1)
})

test('the price that shows is the newest, whatever order the answers come in', async () => {
  const flow = await waiting()
  const release = heldDetail()
  await passed(3000)
  vi.mocked(addRequestPrice).mockResolvedValue(undefined)
  details.mockResolvedValue({ ...open, add_price: 10 })
  for (const amount of [Number.NaN, 0.5, 10]) await flow.addPrice(amount)
  await release(open)
  expect(flow.perTalentAddPrice.value).toBe(10)
  expect(toasts()).toEqual(['请输入有效的加价金额', '请输入有效的加价金额', '加价成功'])
})

test('nobody pays a price that is not shown yet', async () => {
  const release = heldDetail()
  const flow = flowOf()
  const start = flow.bootstrapForClub()
  await passed()
  hall.onAccept?.({ request_id: 7, talent_uid: 5 } as HallAcceptedTalent)
  flow.toggleSelectTalent(5)
  expect(flow.canConfirmSelect.value).toBe(false)
  await release(open)
  await start
  expect(flow.canConfirmSelect.value).toBe(true)

  // The price may be raised all the same.
  vi.mocked(addRequestPrice).mockRejectedValue(offline)
  const raising = flow.addPrice(10)
  await passed()
  expect(flow.canConfirmSelect.value).toBe(false)
  await passed(6000)
  await raising
  expect(flow.canConfirmSelect.value).toBe(true)
})
