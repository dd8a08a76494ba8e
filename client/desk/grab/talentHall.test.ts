// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { AcceptOrderHallHandlers } from '@/client/core/hall/state'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'
import { delay } from '@/shared/utils/delay'
import { getGrabList, toGrabRequest } from './grabApi'
import { useTalentGrabOrderStore } from './talentGrabOrderStore'

const hall = vi.hoisted(() => ({
  joined: 0,
  handlers: {} as AcceptOrderHallHandlers,
  joinAcceptOrderRoom: vi.fn(),
  verifyAcceptOrderMembership: vi.fn(),
}))
vi.mock('../hall/useAcceptOrderHall', () => ({
  useAcceptOrderHall: () => ({
    ...hall,
    hallConnectionState: ref('online'),
    onMembershipRecovered: () => () => {},
    unregisterAcceptOrderHandlers: async () => {
      hall.joined = 0
    },
  }),
}))
vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/api/talentRequest', async (original) => ({
  ...(await original()),
  getTalentRequestDetail: vi.fn(),
}))
vi.mock('./grabApi', async (original) => ({ ...(await original()), getGrabList: vi.fn() }))

const offer = (...ids: number[]) => {
  const list = ids.flatMap((request_id) => toGrabRequest({ request_id }) ?? [])
  vi.mocked(getGrabList).mockResolvedValue({ total: ids.length, list })
}
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)
const settle = () => vi.advanceTimersByTimeAsync(10)
const ids = () => useTalentGrabOrderStore().orders.map(({ request_id }) => request_id)
const verifications = () => hall.verifyAcceptOrderMembership.mock.calls.length

let talentHall: typeof import('./talentHall')

beforeEach(async () => {
  vi.resetModules()
  vi.clearAllMocks()
  vi.useFakeTimers()
  installFakeAppBridge({ role: 'main' })
  setActivePinia(createPinia())
  hall.joinAcceptOrderRoom.mockImplementation(async (club, _, handlers) => {
    Object.assign(hall, { joined: club, handlers })
  })
  vi.mocked(getTalentRequestDetail).mockResolvedValue({})
  offer(1)
  const user = useUserStore()
  user.profile = { uid: 5, gender: 1, club: { id: 3 } }
  user.talentGames = [
    { game_id: 1, game_name: '峡谷', list: [{ mode_id: 2, club_service_ids: [9] }] },
  ]
  talentHall = await import('./talentHall')
  talentHall.startTalentHallWatcher()
  await settle()
})
afterEach(() => vi.clearAllTimers())

test('whoever leaves the club while its hall is being joined ends in none', async () => {
  useUserStore().profile = { uid: 5, club: { id: 4 } }
  hall.joinAcceptOrderRoom.mockImplementation(async (club) => {
    await delay(60_000)
    hall.joined = club
  })
  await settle()
  useUserStore().profile = { uid: 5 }
  await minutes(2)
  expect([hall.joined, ids()]).toEqual([0, []])
})

test('an order room takes the talent out of the hall, and keeps the list for afterwards', async () => {
  await talentHall.pauseTalentHall()
  offer(1, 2)
  await minutes(3)
  expect([hall.joined, ids()]).toEqual([0, [1]])
  await talentHall.resumeTalentHall()
  expect([hall.joined, ids()]).toEqual([3, [2, 1]])
})

test('nobody waits for a slow hall on the way into an order room', async () => {
  hall.joinAcceptOrderRoom.mockReturnValue(new Promise(() => {}))
  useUserStore().profile = { uid: 5, club: { id: 4 } }
  await settle()
  await talentHall.pauseTalentHall()
  expect(hall.joined).toBe(0)
})

test('the membership is looked after with each tenth poll, and as soon as one finds something', async () => {
  await minutes(9)
  expect(verifications()).toBe(0)
  await minutes(1)
  expect(verifications()).toBe(1)
  offer(1, 2)
  await minutes(1)
  expect(verifications()).toBe(2)

  usePreferences().patch({ talent: { grabEnabled: false } })
  await minutes(20)
  expect([verifications(), hall.joined]).toEqual([2, 3])
})

test.each([
  ['what the talent offers', { club_service_id: 9 }, {}, true],
  ['what somebody else offers', { club_service_id: 8 }, { club_service_id: 9 }, false],
  ['something that only its detail tells', {}, { service_id: 9 }, true],
  ['something that has ended meanwhile', {}, { service_id: 9, status: 2 }, false],
])('a request for %s is offered: %s %s %s', async (_, sent, detail, isOffered) => {
  vi.mocked(getTalentRequestDetail).mockResolvedValue(detail)
  hall.handlers.onRequest?.({ request_id: 7, ...sent })
  await settle()
  expect(ids().includes(7)).toBe(isOffered)
})

test('a raised price is told although the hall names nothing but the price', async () => {
  vi.mocked(getTalentRequestDetail).mockResolvedValue({ service_id: 9, user_nickname: '小鹿' })
  hall.handlers.onAddPrice?.({ request_id: 7, add_price: 20 })
  await settle()
  expect(useTalentGrabOrderStore().orders[0]).toMatchObject({ nickname: '小鹿', add_price: 20 })
})

test('a request that ends while its new price is looked up stays away', async () => {
  vi.mocked(getTalentRequestDetail).mockImplementation(async () => {
    await delay(5)
    return { service_id: 9 }
  })
  hall.handlers.onAddPrice?.({ request_id: 7, add_price: 20 })
  hall.handlers.onCancel?.(7)
  await settle()
  expect(ids()).toEqual([1])
})

test('of two raised prices the later one is shown, whichever is looked up first', async () => {
  for (const [add_price, wait] of [
    [20, 8],
    [50, 2],
  ] as const) {
    vi.mocked(getTalentRequestDetail).mockReturnValueOnce(
      delay(wait).then(() => ({ service_id: 9 })),
    )
    hall.handlers.onAddPrice?.({ request_id: 7, add_price })
  }
  await settle()
  expect(useTalentGrabOrderStore().orders[0]?.add_price).toBe(50)
})

test('only what the talent does changes their own card', async () => {
  const acceptance = { request_id: 1, nickname: '', avatar: '', gender: 1, order_count: 0 }
  const status = () => useTalentGrabOrderStore().orders[0]?.grab_status
  const seen = [6, 5].map((talent_uid) => {
    hall.handlers.onAccept?.({ ...acceptance, good_rate: '0', talent_uid })
    return status()
  })
  for (const talent_uid of [6, 5]) {
    hall.handlers.onCancelAccept?.({ request_id: 1, talent_uid })
    seen.push(status())
  }
  expect(seen).toEqual([0, 1, 1, 0])
})
