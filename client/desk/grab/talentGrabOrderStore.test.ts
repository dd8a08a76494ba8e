// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { showToast } from '@/client/core/http/toast'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'
import { eventually } from '@/standins/eventually'
import { acceptTalentRequest, dismissGrabRequest, getGrabList, toGrabRequest } from './grabApi'
import { useTalentGrabOrderStore } from './talentGrabOrderStore'

const playGrabOrderSound = vi.hoisted(() => vi.fn())
vi.mock('@/client/core/sound/useSounds', () => ({ useSounds: () => ({ playGrabOrderSound }) }))
vi.mock('@/client/core/http/toast')
vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/api/talentRequest', async (original) => ({
  ...(await original()),
  getTalentRequestDetail: vi.fn(),
}))
vi.mock('./grabApi', async (original) => ({
  ...(await original()),
  getGrabList: vi.fn(),
  acceptTalentRequest: vi.fn(),
  cancelRequestAcceptance: vi.fn(),
  dismissGrabRequest: vi.fn(),
}))

const offer = (...ids: number[]) => {
  const list = ids.flatMap((request_id) => toGrabRequest({ request_id }) ?? [])
  vi.mocked(getGrabList).mockResolvedValue({ total: ids.length, list })
}
const announced = (request_id: number, fields = {}) => ({
  request_id,
  level_weight: 0,
  talent_gender: 0,
  add_price: 0,
  ...fields,
})

let store: ReturnType<typeof useTalentGrabOrderStore>
const ids = () => store.orders.map(({ request_id }) => request_id)
const sounds = () => playGrabOrderSound.mock.calls.length

beforeEach(async () => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  vi.mocked(getTalentRequestDetail).mockResolvedValue({})
  useUserStore().profile = { uid: 5 }
  store = useTalentGrabOrderStore()
  offer(1, 2)
  await store.load()
})

test('what is missed is found by the next load, and heard once', async () => {
  expect(sounds()).toBe(0)
  offer(1, 3, 4)
  expect(await store.reconcilePoll()).toBe(2)
  expect([ids(), sounds()]).toEqual([[4, 3, 1], 1])
  store.prompt(announced(3), 'new_request')
  expect(sounds()).toBe(1)
})

test('what happens while the list is read wins over the answer', async () => {
  offer(1, 2, 3)
  const loaded = store.load()
  store.prompt(announced(9), 'new_request')
  store.removeOrder(2)
  store.markGrabbed(1)
  await loaded
  expect(ids()).toEqual([1, 9, 3])
})

test('an earlier session has no effect on the next one', async () => {
  const ends = Promise.all([store.load(), store.accept(1)])
  store.resetSession()
  expect(await ends).toEqual([false, false])
  expect([ids(), store.loaded, store.isActioning(1)]).toEqual([[], false, false])
  expect(showToast).not.toHaveBeenCalled()
})

test('a request that was given up never comes back; a cancelled one sounds again', async () => {
  await store.dismiss(1)
  expect(ids()).toEqual([2])
  for (const reason of ['new_request', 'add_price'] as const) store.prompt(announced(1), reason)
  expect([ids(), sounds()]).toEqual([[2], 0])
  expect(dismissGrabRequest).toHaveBeenCalledOnce()

  for (const _ of 'ab') {
    store.prompt(announced(3), 'new_request')
    store.removeOrder(3)
  }
  expect(sounds()).toBe(2)
})

test('a raised price is told each time, and leaves the rest of the card as it was', () => {
  store.prompt(announced(3, { nickname: '小鹿', price: 30 }), 'new_request')
  for (const add_price of [5, 8]) store.prompt(announced(3, { add_price }), 'add_price')
  expect(store.orders[0]).toMatchObject({ nickname: '小鹿', price: 30, add_price: 8 })
  expect(sounds()).toBe(3)
})

test("neither the talent's own request nor one that comes while grabbing is off is told", async () => {
  store.prompt(announced(3, { uid: 5 }), 'new_request')
  usePreferences().patch({ talent: { grabEnabled: false } })
  store.prompt(announced(4), 'new_request')
  expect([ids(), sounds(), await store.accept(1)]).toEqual([[2, 1], 0, false])
  expect(acceptTalentRequest).not.toHaveBeenCalled()
})

test('what was taken stays in sight while grabbing is off, until it is taken back', async () => {
  store.markGrabbed(1)
  const taking = store.accept(2)
  usePreferences().patch({ talent: { grabEnabled: false } })
  store.clearOrders()
  expect(ids()).toEqual([1])

  const list = [1, 2, 3].flatMap((id) => toGrabRequest({ id, grab_status: id < 3 ? 1 : 0 }) ?? [])
  vi.mocked(getGrabList).mockResolvedValue({ total: 3, list })
  await taking
  await eventually(() => expect(ids()).toEqual([2, 1]))
  for (const id of [2, 1]) await store.cancelAccept(id)
  expect([ids(), store.isWaiting(), sounds()]).toEqual([[], false, 0])
})

test('the audition room that the hall has not named is looked for once the card is seen', async () => {
  vi.mocked(getTalentRequestDetail).mockResolvedValue({ need_audio: '1', audio_room_id: 77 })
  for (const id of [3, 4]) store.prompt(announced(id), 'new_request')
  expect(getTalentRequestDetail).not.toHaveBeenCalled()
  for (const _ of 'ab') store.see(3)
  await eventually(() =>
    expect(store.orders[1]).toMatchObject({ need_audio: 1, audio_room_id: 77 }),
  )
  expect(getTalentRequestDetail).toHaveBeenCalledOnce()
})
