// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { cancelTalentRequest } from '../orderingApi'
import { useActiveRequestStore } from '../request/activeRequestStore'
import { useNoTakerReminder } from './useNoTakerReminder'

const push = vi.fn()
vi.mock('vue-router', () => ({ useRouter: () => ({ push }) }))
vi.mock('../orderingApi', () => ({ cancelTalentRequest: vi.fn() }))
vi.mock('@/client/core/api/talentRequest', async (original) => ({
  ...(await original()),
  getTalentRequestDetail: vi.fn(),
}))

const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)
const hasTakers = (count: number) =>
  vi.mocked(getTalentRequestDetail).mockResolvedValue({ talents: Array(count).fill({}) })

let page: EffectScope
let store: ReturnType<typeof useActiveRequestStore>
let question: ReturnType<typeof useAppConfirmDialogHost>

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  localStorage.clear()
  setActivePinia(createPinia())
  store = useActiveRequestStore()
  question = useAppConfirmDialogHost()
  hasTakers(0)
  page = effectScope()
  page.run(useNoTakerReminder)
  store.startTracking({ id: 7, club_id: 3, created_at: new Date().toISOString() })
})
afterEach(() => {
  page.stop()
  store.stopTracking()
  vi.useRealTimers()
})

test('the user is reminded after five minutes, again after five more, and not once they say so', async () => {
  await minutes(4)
  expect(question.open).toBe(false)
  await minutes(2)
  expect(question.open).toBe(true)
  question.close(false)
  await minutes(3)
  expect(question.open).toBe(false)
  await minutes(2)
  question.setChecked(true)
  question.close(false)
  await minutes(20)
  expect(question.open).toBe(false)
  store.startTracking({ id: 8, created_at: new Date(Date.now() - 360_000).toISOString() })
  await minutes(1)
  expect(question.open).toBe(true)
  expect(cancelTalentRequest).not.toHaveBeenCalled()
})

test.each([
  ['nobody', 0, true],
  ['somebody', 1, false],
])(
  'a request that %s has taken by the time of the answer is closed: %s',
  async (_, count, closed) => {
    await minutes(6)
    hasTakers(count)
    await minutes(1)
    question.close(true)
    await minutes(0)
    expect(vi.mocked(cancelTalentRequest).mock.calls.length > 0).toBe(closed)
    expect(store.activeRequest === null).toBe(closed)
    expect(push.mock.calls).toEqual(
      closed ? [[{ name: 'club-channel', params: { clubId: '3' } }]] : [],
    )
  },
)
