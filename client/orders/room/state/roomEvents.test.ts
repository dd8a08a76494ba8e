import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { endOrderService, getOrderDetail } from '@/client/core/api/talentOrder'
import { ApiError } from '@/client/core/http/apiError'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { notifyIfAway } from '@/client/voice/session/tellWhyLeft'
import { dropOrderCompletedHandler, setOrderCompletedHandler } from './completedOrders'
import { followEarlierEvents } from './earlierEvents'
import { clearOrderEndConfirmations, isOrderEndConfirmed } from './endConfirmations'
import { handleOrderRoomEvent } from './roomEvents'
import { useOrderRoomStore } from './store'
import { submitEndConfirmation } from './submitEndConfirmation'

vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/http/toast')
vi.mock('@/client/voice/handoff/floatAway', () => ({ hasRoomScreen: () => true }))
vi.mock('@/client/voice/session/tellWhyLeft')

const [buyer, talent] = [1, 2]
const order = { uid: buyer }
let orderNo = ''
let orders = 0

/** Each test has an order of its own, as a completed one stays so. */
beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(getOrderDetail).mockResolvedValue({ detail: { status: 1 } })
  const kept = new Map<string, string>()
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => kept.set(key, text),
    removeItem: (key: string) => kept.delete(key),
  })
  setActivePinia(createPinia())
  useUserStore().profile = { uid: buyer, nickname: '林间小鹿' }
  dropOrderCompletedHandler()
  orderNo = `NO${++orders}`
})

const tell = (event: string, data: object = {}, { sender = 'administrator', seq = '' } = {}) =>
  handleOrderRoomEvent({ event, data: { order_no: orderNo, ...data }, sender, seq }, orderNo, order)
const toasts = () => vi.mocked(showToast).mock.calls.map(([text]) => text)
const offer = { negotiation_id: 7, uid: talent, nickname: '星野辰', refund_amount: 50 }
const renewal = { quantity: 1, nickname: '林间小鹿', operator_uid: buyer }

test.each<[as: number, event: string, data: object, toast: string | undefined]>([
  [buyer, 'negotiation_request', offer, '「星野辰」发起协商退款 50 颗钻石，请尽快处理'],
  [
    buyer,
    'negotiation_request',
    { ...offer, nickname: '' },
    '「陪玩」发起协商退款 50 颗钻石，请尽快处理',
  ],
  [3, 'negotiation_request', offer, undefined],
  [talent, 'negotiation_accept', offer, '用户已同意协商，将退还 50 颗钻石'],
  [talent, 'negotiation_reject', { ...offer, reply: ' 不用啦 ' }, '用户拒绝协商：不用啦'],
  [talent, 'negotiation_reject', offer, '用户已拒绝协商'],
  [buyer, 'negotiation_accept', offer, undefined],
  [buyer, 'end_request', { uid: talent, role: 'talent' }, undefined],
])('user %i hears of %s %o: %s', (uid, event, data, toast) => {
  useUserStore().profile = { uid }
  expect(tell(event, data)).toBe(true)
  expect(toasts()).toEqual(toast ? [toast] : [])
})

test.each([
  ['end_request', { uid: talent, role: 'talent' }],
  ['negotiation_request', offer],
  ['order_renew', { ...renewal, operator_uid: talent }],
])('whoever plays meanwhile is notified of %s', (event, data) => {
  tell(event, data)
  expect(notifyIfAway).toHaveBeenCalledOnce()
})

test('an answer closes only the offer that it answers', () => {
  const store = useOrderRoomStore()
  tell('negotiation_request', offer)
  tell('negotiation_reject', { negotiation_id: 6 })
  expect(store.currentOrderNegotiation).toMatchObject({ negotiation_id: 7, share_amount: 0 })
  tell('negotiation_accept', { negotiation_id: 7 })
  expect(store.currentOrderNegotiation).toBeNull()
})

test('an offer and its answer count once, in whatever order they are told again', () => {
  for (const event of ['request', 'request', 'accept', 'request'])
    tell(`negotiation_${event}`, offer)
  expect(useOrderRoomStore().currentOrderNegotiation).toBeNull()
  useUserStore().profile = { uid: talent }
  tell('negotiation_accept', offer)
  expect(toasts()).toEqual(['「星野辰」发起协商退款 50 颗钻石，请尽快处理'])
})

test.each([
  ['another order', { order_no: 'NO-other' }, undefined],
  ['no order', { order_no: null }, undefined],
  ['a member of the room', {}, { sender: `t_${talent}` }],
  ['an unknown sender', {}, { sender: '' }],
])('events from %s are taken and do nothing', (_, data, origin) => {
  const run = vi.fn(async () => {})
  setOrderCompletedHandler(run)
  expect(tell('order_completed', data, origin)).toBe(true)
  expect(tell('order_renew', { ...renewal, ...data }, origin)).toBe(true)
  expect(run).not.toHaveBeenCalled()
  expect(useOrderRoomStore().latestOrderRenewal).toBeNull()
  expect(tell('mic_update')).toBe(false)
})

test('a renewal that is told again is none, until 80 others have come', () => {
  const store = useOrderRoomStore()
  const renews = (data: object, seq?: string) => {
    store.latestOrderRenewal = null
    tell('order_renew', { ...renewal, ...data }, { seq })
    return store.latestOrderRenewal !== null
  }
  expect([renews({}, '1'), renews({}, '1')]).toEqual([true, false])
  expect([renews({ ts: 5 }), renews({ ts: 5 }), renews({ ts: 6 })]).toEqual([true, false, true])
  expect(renews({ quantity: 0 }, '2')).toBe(false)
  for (let seq = 100; seq < 180; seq++) renews({}, `${seq}`)
  expect(renews({}, '1')).toBe(true)
})

test('the completion runs once at a time, and closes what was open', async () => {
  let leave = () => {}
  const run = vi.fn(() => new Promise<void>((resolve) => (leave = resolve)))
  setOrderCompletedHandler(run)
  tell('negotiation_request', offer)
  tell('order_completed')
  tell('order_completed')
  expect(run).toHaveBeenCalledTimes(1)
  expect(useOrderRoomStore().currentOrderNegotiation).toBeNull()
  leave()
})

const echo = { uid: buyer, nickname: '林间小鹿', role: 'user' }
test.each<[when: string, before: string[], after: string[], isFlagged: boolean, told: string[]]>([
  ['the answer comes first', [], ['end_request'], true, ['已提交结束确认，等待其他成员确认']],
  ['the echo comes first', ['end_request'], [], true, ['已提交结束确认，等待其他成员确认']],
  ['the order ends before the answer', ['end_request', 'order_completed'], [], false, []],
  ['its answer gets lost', ['end_request', 'lost'], [], true, ['已提交结束确认，等待其他成员确认']],
])('the own confirmation counts once when %s', async (_, before, after, isFlagged, told) => {
  setOrderCompletedHandler(async () => clearOrderEndConfirmations(orderNo))
  vi.mocked(endOrderService).mockImplementation(async () => {
    for (const event of before) tell(event, echo)
    if (before.includes('lost')) throw new ApiError(-1, '网络异常')
  })
  await Promise.all([submitEndConfirmation(orderNo), submitEndConfirmation(` ${orderNo}`)])
  for (const event of after) tell(event, echo)

  expect(endOrderService).toHaveBeenCalledTimes(1)
  expect(isOrderEndConfirmed(orderNo)).toBe(isFlagged)
  expect(useOrderRoomStore().orderEndConfirmations).toHaveLength(isFlagged ? 1 : 0)
  expect(toasts()).toEqual(told)
})

test('a refused confirmation can be tried again, a repeated one says so', async () => {
  vi.mocked(endOrderService).mockRejectedValueOnce(new ApiError(1, '服务器繁忙'))
  await expect(submitEndConfirmation(orderNo)).rejects.toThrow('服务器繁忙')
  expect(isOrderEndConfirmed(orderNo)).toBe(false)
  vi.mocked(endOrderService).mockResolvedValue(null)
  expect(await submitEndConfirmation(orderNo, { notify: false })).toBe('confirmed')
  expect(await submitEndConfirmation(orderNo)).toBe('already_confirmed')
  tell('end_request', { uid: talent, nickname: '星野辰' })
  expect(toasts()).toEqual([
    '服务器繁忙',
    '您已确认结束，请等待其他成员确认',
    '「星野辰」已确认结束，等待订单完成',
  ])
})

test('whoever agrees last, outside of the room, hears that the order is over', async () => {
  vi.mocked(endOrderService).mockResolvedValue(null)
  vi.mocked(getOrderDetail).mockResolvedValue({ detail: { status: 2 } })
  await submitEndConfirmation(orderNo)
  expect([toasts(), isOrderEndConfirmed(orderNo)]).toEqual([['订单已完成'], false])
})

test.each([
  [['end_request', 'order_renew'], false],
  [['end_request', 'order_renew', 'end_request'], true],
])('whoever enters late after %o is told of the end: %s', (events, isTold) => {
  const data = { order_no: orderNo, ...renewal, uid: talent }
  const signals = events.map((event) => ({ event, data, sender: 'administrator' }))
  followEarlierEvents(signals, orderNo, { ...order, detail: { status: 1 } })
  expect(useOrderRoomStore().isOrderEndTold).toBe(isTold)
})

test('what was missed is told once, and asked again only when somebody asks again', () => {
  const store = useOrderRoomStore()
  const signals: VoiceRoomUpdateSignal[] = []
  const follow = (event: string, time: string) => {
    const data = { order_no: orderNo, ...renewal, uid: talent, operator_uid: talent, time }
    signals.push({ event, data, sender: 'administrator' })
    const news = [0, 1].map(() => {
      followEarlierEvents(signals, orderNo, { ...order, detail: { status: 1 } })
      const { isOrderEndTold, latestOrderRenewal } = store
      // The user puts it off.
      store.$patch({ isOrderEndTold: false, latestOrderRenewal: null })
      return isOrderEndTold ? 'end' : latestOrderRenewal && 'renewal'
    })
    return news
  }
  expect(follow('end_request', '1')).toEqual(['end', null])
  expect(follow('order_renew', '2')).toEqual(['renewal', null])
  expect(follow('end_request', '3')).toEqual(['end', null])
})

const asked = 'negotiation_request'
test.each<
  [what: string, said: [event: string, fields?: object, sender?: string][], shown: boolean]
>([
  ['is open', [[asked]], true],
  ['was answered', [[asked], ['negotiation_reject']], false],
  ['somebody else has answered', [[asked], ['negotiation_reject', {}, 't_3']], true],
  ['was forged', [[asked, {}, 't_3']], false],
  ['belongs to another order', [[asked, { order_no: 'NO0' }]], false],
])('whoever enters late is asked about an offer only if it counts: it %s', (_, said, shown) => {
  const signals = [['end_request'] as const, ...said].map(([event, fields, sender]) => ({
    event,
    data: { order_no: orderNo, ...offer, ...fields },
    sender: sender ?? 'administrator',
  }))
  const store = useOrderRoomStore()
  followEarlierEvents(signals, orderNo, { ...order, detail: { status: 2 } })
  expect(store.orderEndConfirmations).toEqual([])
  followEarlierEvents(signals, orderNo, { ...order, detail: { status: 1 } })
  expect(store.orderEndConfirmations).toHaveLength(1)
  expect(store.currentOrderNegotiation !== null).toBe(shown)
})

test.each<[what: string, as: number, heard: number, missed: string, open: number, told: number]>([
  ['answered on another device', buyer, 7, 'request 7, accept 7', 0, 0],
  ['answered, and so was the next', buyer, 7, 'request 7, reject 7, request 8, accept 8', 0, 0],
  ['newer than what the history knows', buyer, 8, 'request 7, accept 7', 8, 0],
  ['the own one', talent, 7, 'request 7, accept 7', 0, 1],
  ['the own one, answered long ago', talent, 0, 'request 7, accept 7', 0, 0],
])('an offer that was %s while the line was down', (_, uid, heard, missed, open, told) => {
  useUserStore().profile = { uid }
  if (heard) tell('negotiation_request', { ...offer, negotiation_id: heard })
  vi.mocked(showToast).mockClear()
  const signals = missed.split(', ').map((word) => {
    const [event, id] = word.split(' ')
    const data = { order_no: orderNo, ...offer, negotiation_id: Number(id) }
    return { event: `negotiation_${event}`, data, sender: 'administrator' }
  })
  for (let look = 0; look < 2; look++) {
    followEarlierEvents(signals, orderNo, { ...order, detail: { status: 1 } })
  }
  expect(useOrderRoomStore().currentOrderNegotiation?.negotiation_id ?? 0).toBe(open)
  expect(toasts()).toHaveLength(told)
})
