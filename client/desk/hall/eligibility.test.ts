import { expect, test } from 'vitest'
import { isGrabEligible, isPendingStatus } from './eligibility'

const talent = {
  clubServiceIds: new Set([9]),
  talentGames: [{ game_id: 1, game_name: '峡谷', list: [{ mode_id: 2, level_weight: 30 }] }],
  userGender: 1,
}
const open = { level_weight: 0, club_service_id: 9, talent_gender: 0, add_price: 0 }
const ranked = { ...open, club_service_id: undefined, level_weight: 30, game_id: 1, mode_id: 2 }
const past = '2024-05-01 08:00'

test.each([
  [open, null],
  [{ ...open, expire_at: past, talent_gender: 2 }, '需求单已过期'],
  [{ ...open, expire_at: '尽快' }, null],
  [{ ...open, club_service_id: undefined }, '未上架对应服务技能'],
  [{ ...open, club_service_id: 8 }, '未上架对应服务技能'],
  [{ ...open, talent_gender: 1 }, null],
  [{ ...open, talent_gender: 2 }, '性别不符合要求'],
  [ranked, null],
  [{ ...ranked, level_weight: 31 }, '等级不足，无法接单'],
  [{ ...ranked, mode_id: 3 }, '等级不足，无法接单'],
  [{ ...ranked, game_id: undefined }, '等级不足，无法接单'],
])('the request %o is refused with %s', (request, refusal) =>
  expect(isGrabEligible(request, talent)).toBe(refusal),
)

test('a talent whose gender is not known gets only requests that ask for none', () => {
  expect(isGrabEligible({ ...open, talent_gender: 2 }, { ...talent, userGender: 0 })).not.toBeNull()
})

test.each([
  [0, true],
  ['0', true],
  [1, false],
  [null, false],
  [undefined, false],
])('the status %o is pending: %s', (status, pending) =>
  expect(isPendingStatus(status)).toBe(pending),
)
