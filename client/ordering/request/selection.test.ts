import fc from 'fast-check'
import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { getTalentTeammates, type Teammate } from '@/client/core/api/talent'
import type { HallAcceptedTalent } from '@/client/core/hall/state'
import { tellRefusedChange } from '@/client/core/http/failedChange'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useTakerSelection } from './useTakerSelection'

vi.mock('@/client/core/api/talent')
vi.mock('@/client/core/http/toast')
vi.mock('@/client/core/http/untilServerAnswers')

const uids = [1, 2, 3, 4, 5, 6]
const mate = (talent_uid: number, online_status = 1) => ({ talent_uid, online_status }) as Teammate
const taker = (talent_uid: number, details = {}) =>
  ({ talent_uid, talent_id: talent_uid * 10, ...details }) as HallAcceptedTalent

/** Talents 1 to 4 took a request for so many; 5 and 6 are just teammates, 7 is offline. */
function waiting(companion_count: number, details = {}) {
  const requestDetail = ref({ companion_count, buyer_uid: 9, price: 30, ...details })
  const takers = useTakerSelection({ requestDetail, requiredTalentCount: ref(1) })
  for (const uid of [1, 2, 3, 4]) takers.addTaker(taker(uid))
  return takers
}

beforeEach(() => {
  vi.resetAllMocks()
  const list = [...uids.map((uid) => mate(uid)), mate(7, 0), mate(9)]
  vi.mocked(getTalentTeammates).mockResolvedValue({ total: 0, list })
})
const settled = () => new Promise((resolve) => setTimeout(resolve))

test('whatever is clicked, nobody comes twice and never more than are needed', async () => {
  const someone = fc.constantFrom(...uids)
  const click = fc.oneof(
    fc.tuple(fc.constant('talent' as const), someone, someone),
    fc.tuple(fc.constant('teammate' as const), someone, someone),
    fc.tuple(fc.constant('withdraw' as const), someone, someone),
  )
  await fc.assert(
    fc.asyncProperty(fc.integer({ min: 1, max: 4 }), fc.array(click), async (count, clicks) => {
      const takers = waiting(count)
      for (const [kind, uid, other] of clicks) {
        if (kind === 'talent' && uid <= 4) takers.toggleSelectTalent(uid)
        if (kind === 'teammate') takers.selectTeammate(uid, other)
        if (kind === 'withdraw') takers.withdrawTaker(uid, 0)
        await Promise.resolve()
        await Promise.resolve()
        const { talent_uids, teammate_pairs = [] } = takers.chosen()
        const mates = teammate_pairs.map(({ teammate_uid }) => teammate_uid)
        const sent = [...talent_uids.split(',').filter(Boolean), ...mates]
        expect(new Set(sent).size).toBe(sent.length)
        expect(sent.length).toBe(takers.selectedParticipantCount.value)
        expect(sent.length).toBeLessThanOrEqual(count)
        expect(takers.selectedParticipants.value.length).toBe(sent.length)
      }
    }),
  )
})

test('teammates are refused with a reason, and free their place with their talent', async () => {
  const takers = waiting(3, { add_price: '5', quantity: 2 })
  for (const uid of [1, 2]) takers.toggleSelectTalent(uid)
  await settled()
  expect(takers.teammatePickMap.value.get(1)?.list.map(({ talent_uid }) => talent_uid)).toEqual([
    ...uids,
    7,
  ])
  takers.selectTeammate(1, 5)
  for (const uid of [1, 5, 7, 6]) {
    expect(takers.canPickTeammate(2, uid)).toBe(false)
    takers.selectTeammate(2, uid)
  }
  takers.toggleSelectTalent(5)
  expect(vi.mocked(showToast).mock.calls.map(([text]) => text)).toEqual([
    '该队友已作为达人被选择，不能重复选择',
    '该队友已在当前选择中，不能重复选择',
    '该队友当前不在线，无法选择',
    '陪玩人数不能超过 3 人',
    '该用户已作为队友被选择，不能重复选择',
  ])
  expect([takers.canConfirmSelect.value, takers.orderTotalPrice.value]).toEqual([true, 210])

  takers.toggleSelectTalent(1)
  expect(takers.selectedParticipantCount.value).toBe(1)
  expect(takers.canPickTeammate(2, 5)).toBe(true)
})

test('teammates who couldn’t be read come by themselves, for who is still chosen', async () => {
  vi.useFakeTimers()
  vi.mocked(getTalentTeammates).mockRejectedValueOnce(new ApiError(-1, '网络异常'))
  const takers = waiting(3)
  takers.toggleSelectTalent(1)
  await vi.advanceTimersByTimeAsync(100)
  const state = () => takers.teammatePickMap.value.get(1)
  expect([state()?.list, state()?.loading]).toEqual([[], false])
  await vi.advanceTimersByTimeAsync(2000)
  expect(state()?.list).toHaveLength(7)
  vi.useRealTimers()
})

test('a refused choice leaves out who has stopped being a teammate', async () => {
  const takers = waiting(3)
  takers.toggleSelectTalent(1)
  await settled()
  for (const uid of [5, 6]) takers.selectTeammate(1, uid)
  vi.mocked(getTalentTeammates).mockResolvedValue({ total: 1, list: [mate(6)] })
  tellRefusedChange('/talent/selectTalents')
  await settled()
  expect(takers.chosen().teammate_pairs).toEqual([{ talent_uid: '1', teammate_uid: '6' }])
  expect(takers.canConfirmSelect.value).toBe(false)
})
