// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { getTalentOrderList } from '@/client/core/api/talentOrder'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { confirmLeaveForAudition } from '@/client/ordering/audition/confirmLeaveForAudition'
import { setCurrentVoiceRoomSession } from '@/client/voice/session/state'
import {
  auditionRoom,
  orderRoom,
  textChannel,
  voiceRoom,
} from '@/client/voice/session/testing/voiceRoom'
import { type GrabRequest, toGrabRequest } from './grabApi'
import { useGrabAuditionRoom } from './useGrabAuditionRoom'

const router = vi.hoisted(() => ({ push: vi.fn(), replace: vi.fn() }))
vi.mock('vue-router', () => ({ useRouter: () => router }))
vi.mock('@/client/ordering/audition/confirmLeaveForAudition', () => ({
  confirmLeaveForAudition: vi.fn(async () => true),
}))
vi.mock('@/client/core/api/talentOrder', async (original) => ({
  ...(await original()),
  getTalentOrderList: vi.fn(),
}))
vi.mock('@/client/core/api/talentRequest', async (original) => ({
  ...(await original()),
  getTalentRequestDetail: vi.fn(),
}))

const request = toGrabRequest({
  request_id: 7,
  uid: 5,
  audio_room_id: 70,
  created_at: '2027-01-01 10:00:00',
}) as GrabRequest
const answer = (detail: object) =>
  vi.mocked(getTalentRequestDetail).mockResolvedValue({ ...detail })
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  setActivePinia(createPinia())
  answer({ status: 0 })
})

async function openRoom() {
  const orders = shallowRef([request])
  const audition = useGrabAuditionRoom(orders)
  await audition.openAuditionRoom(request)
  return { ...audition, orders, room: () => audition.auditionOrder.value?.audio_room_id }
}

test.each([
  ['was taken by somebody else', { status: 1 }, 11, undefined],
  ['says nothing of its status', {}, 11, undefined],
  ['is still open', { status: 0 }, 60, 70],
])('the room of a request that %s: %o', async (_, detail, later, expected) => {
  const { auditionClosingMessage, room } = await openRoom()
  answer(detail)
  await seconds(later)
  expect(auditionClosingMessage.value !== '').toBe(!expected)
  await seconds(3)
  expect(room()).toBe(expected)
})

test('the room closes three seconds after its request has left the list', async () => {
  const { orders, room } = await openRoom()
  orders.value = []
  await seconds(2.9)
  expect(room()).toBe(70)
  await seconds(0.2)
  expect(room()).toBeUndefined()
})

test.each([
  ['the talent was chosen', { uid: 5, order_time: '2027-01-01 10:01:00' }, '您已被选中'],
  ['an older order runs', { uid: 5, order_time: '2027-01-01 09:00:00' }, '当前订单已结束/关闭'],
  ['somebody else’s runs', { uid: 6, order_time: '2027-01-01 10:01:00' }, '当前订单已结束/关闭'],
])('when %s, the room that closes says so', async (_, order, news) => {
  vi.mocked(getTalentOrderList).mockResolvedValue({ total: 1, list: [order] })
  const { orders, auditionClosingMessage } = await openRoom()
  orders.value = []
  await seconds(0)
  expect(auditionClosingMessage.value).toBe(`${news}，3s 后将自动关闭试音房…`)
})

test('a raised price is shown beside the room', async () => {
  const { orders, auditionOrder } = await openRoom()
  orders.value = [{ ...request, add_price: 15, audio_room_id: 0 }]
  await seconds(0)
  expect(auditionOrder.value).toMatchObject({ add_price: 15, audio_room_id: 70 })
})

test.each([
  ['has moved', { status: 0, audio_room_id: 71 }, 71],
  ['is the same', { status: 0, audio_room_id: 70 }, undefined],
  ['has closed with its request', { status: 2 }, 70],
])('after a failed entry, a room that %s (%o) becomes %s', async (_, detail, expected) => {
  const { handleAuditionEnterFailed, room } = await openRoom()
  answer(detail)
  await handleAuditionEnterFailed()
  expect(room()).toBe(expected)
})

test('whoever closes everything on the way is not in the room when they come back', async () => {
  const { openAuditionRoom, closeAuditionPanel, auditionOrder } = useGrabAuditionRoom(
    shallowRef([request]),
  )
  const opened = openAuditionRoom(request)
  closeAuditionPanel()
  await opened
  expect(auditionOrder.value).toBeNull()
})

test('nobody is asked to leave another room for a request that is over', async () => {
  const question = () => showAppConfirm({ title: '离开？' })
  vi.mocked(confirmLeaveForAudition).mockImplementationOnce(question)
  const orders = shallowRef([request])
  const { openAuditionRoom, auditionOrder } = useGrabAuditionRoom(orders)
  const opened = openAuditionRoom(request)
  orders.value = []
  await opened
  expect(auditionOrder.value).toBeNull()
})

test.each([
  [orderRoom, { name: 'orders' }],
  [voiceRoom(), { name: 'club-home', params: { clubId: '12' } }],
  [voiceRoom({ target: { id: '31', roomId: 900 } }), { name: 'home' }],
  [auditionRoom, undefined],
  [textChannel, undefined],
])('whoever leaves %o for it also leaves its screen for %o', async (session, route) => {
  setCurrentVoiceRoomSession(session)
  await openRoom()
  expect([...router.push.mock.calls, ...router.replace.mock.calls]).toEqual(route ? [[route]] : [])
})
