/*
 * Checks how raw member and seat records become the audition room's member views: who gets which
 * role, how a seat changes a listed member, and which members are shown in what order.
 */
import { expect, test } from 'vitest'
import type { RawRecord } from '@/client/core/api/readers'
import { normalizeMicState, normalizeRoomMember } from '@/client/core/api/voiceRecords'
import { auditionMemberViews, shownAuditionMembers } from './auditionMembers'

const listOf = (members: RawRecord[], buyerUid = 0, seats: RawRecord[] = []) => {
  const records = members.flatMap((member) => normalizeRoomMember(member) ?? [])
  return auditionMemberViews(records, normalizeMicState({ on_mic: seats }), buyerUid, [])
}

// In the first case level 4 is unknown and falls back to 观众. In the second, uid 8 is the buyer:
// uid 7 drops from level 1 to 成员, and uid 8 rises from 2 to 老板.
test.each([
  ['the room names the buyer', 0, [1, 2, 4], ['老板', '成员', '观众']],
  ['the request does', 8, [1, 2, 3], ['成员', '老板', '观众']],
])('when %s, nobody else counts as one', (_, buyerUid, levels, roles) => {
  const members = levels.map((role, index) => ({ uid: 7 + index, role }))
  expect(listOf(members, buyerUid).map(({ role }) => role)).toEqual(roles)
})

test('a seat tells more than the list, in which nobody stands twice', () => {
  const member = { uid: 7, im_user_id: 't_7', role: 3 }
  const seat = { im_user_id: 't_7', position: 4, role: 2, member_level: 9 }
  expect(listOf([member, member], 0, [seat])).toMatchObject([
    { id: 't_7', role: '成员', onMic: true, micPosition: 4, memberLevel: 9 },
  ])
})

// Uid 123 is the buyer and 100 the user; 25 members are cut to 20.
test('a talent sees the buyer first, then themselves, and as many others as fit', () => {
  const [self, ...others] = listOf(
    Array.from({ length: 25 }, (_, index) => ({ uid: 100 + index, role: 2 })),
    123,
  )
  const shown = self ? shownAuditionMembers(self, others) : []
  expect(shown.map(({ uid }) => uid).slice(0, 4)).toEqual([123, 100, 101, 102])
  expect(shown).toHaveLength(20)
})
