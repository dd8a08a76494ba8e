import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RawRecord } from '@/client/core/api/readers'
import {
  getTalentRequestDetail,
  getUnfinishedTalentRequests,
  type TalentRequest,
} from '@/client/core/api/talentRequest'
import { ApiError } from '@/client/core/http/request'
import { useActiveRequestStore } from './activeRequestStore'

vi.mock('@/client/core/http/untilServerAnswers')
vi.mock('@/client/core/api/talentRequest', async (original) => ({
  ...(await original()),
  getTalentRequestDetail: vi.fn(),
  getUnfinishedTalentRequests: vi.fn(),
}))

const details = vi.mocked(getTalentRequestDetail)
const unfinished = vi.mocked(getUnfinishedTalentRequests)
let store: ReturnType<typeof useActiveRequestStore>

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  details.mockResolvedValue({})
  setActivePinia(createPinia())
  store = useActiveRequestStore()
})
afterEach(async () => {
  store.stopTracking()
  // Whatever waits for the server does so together.
  await passed(60_000)
  vi.useRealTimers()
})

const passed = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

test('a request is followed by its detail, which may leave out what is known', async () => {
  const buyer = { uid: 1, custom_id: '', nickname: '小鹿', avatar: 'a.png' }
  store.startTracking({ id: 7, club_id: 3, quantity: 2, game_name: '峡谷', buyer })
  details.mockResolvedValue({
    ...{ quantity: 0, game_name: ' ', service_name: '上分', club_id: 9, user_nickname: '鹿鹿' },
    talents: [{}, {}],
  })
  await passed(3000)
  expect(store.activeRequest).toMatchObject({
    ...{ id: 7, club_id: 3, quantity: 2, companion_count: 1, game_name: '峡谷' },
    ...{ service_name: '上分', buyer: { ...buyer, nickname: '鹿鹿' } },
  })
  expect([store.acceptedCount, store.acceptedCountLoaded]).toEqual([2, true])

  store.startTracking({ id: 7 })
  expect(store.acceptedCount).toBe(2)
  store.startTracking({ id: 8 })
  expect([store.acceptedCount, store.acceptedCountLoaded]).toEqual([0, false])
})

test.each([
  ['says nothing of its state', {}, true],
  ['was ended', { status: 2 }, false],
  ['is unknown', new ApiError(404, '', { status: 404 }), false],
  ['can not be read', new ApiError(-1, ''), true],
  ['has run out', { expire_at: '2020-01-01 08:00:00' }, false],
])('a request that %s stays tracked: %s', async (_, answer, stays) => {
  if (answer instanceof Error) details.mockRejectedValue(answer)
  else details.mockResolvedValue(answer)
  store.startTracking({ id: 7 })
  await passed(3000)
  expect([store.activeRequest?.id, store.tracking]).toEqual([stays ? 7 : undefined, stays])
  expect(vi.getTimerCount() > 0).toBe(stays)
})

test('a detail of a request that is no longer tracked changes nothing', async () => {
  let answer = (_: RawRecord) => {}
  details.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  store.startTracking({ id: 7 })
  store.startTracking({ id: 8 })
  answer({ status: 1, talents: [{}] })
  await passed()
  expect([store.activeRequest?.id, store.acceptedCount]).toEqual([8, 0])
  store.consumeIfMatch(7)
  expect(store.tracking).toBe(true)
  store.consumeIfMatch(8)
  expect(store.tracking).toBe(false)
})

test.each([
  [
    [
      { id: 5, cs_uid: 9 },
      { id: 6, cs_uid: 0 },
    ],
    6,
  ],
  [[{ id: 5, cs_uid: 9 }], undefined],
  [new Error('offline'), 4],
])('of the unfinished requests %o the own one is tracked: %s', async (answer, id) => {
  store.startTracking({ id: 4 })
  if (answer instanceof Error) unfinished.mockRejectedValue(answer)
  else unfinished.mockResolvedValue({ total: 0, list: answer as TalentRequest[] })
  await store.bootstrap()
  expect(store.activeRequest?.id).toBe(id)
})

test('a request published while the unfinished ones are read stays', async () => {
  unfinished.mockResolvedValue({ total: 0, list: [] })
  const read = store.bootstrap()
  store.startTracking({ id: 7 })
  await read
  expect(store.activeRequest?.id).toBe(7)
})

test('an open request is found though the first look for it got no answer', async () => {
  const own = { id: 6, cs_uid: 0 } as TalentRequest
  unfinished.mockResolvedValue({ total: 1, list: [own] })
  unfinished.mockRejectedValueOnce(new ApiError(-1, '网络异常'))
  await store.bootstrap()
  await passed(10_000)
  expect(store.activeRequest?.id).toBe(6)
})
