import { expect, test } from 'vitest'
import { rowsOf } from '@/client/core/api/readers'
import { normalizeMicState, normalizeRoomMember } from '@/client/core/api/voiceRecords'
import { orderMemberViews } from './memberViews'

const order = { uid: 1, detail: { talents: [{ talent_uid: 2 }] } }
const records = rowsOf(
  [
    { uid: 1, im_user_id: 't_1', role: 1, is_on_mic: 1 },
    { uid: 2, im_user_id: 't_2', role: 3 },
    { uid: 3, role: 1 },
    { uid: 4, role: 2 },
    { uid: 5, role: 4, is_on_mic: 1 },
    { uid: 5, role: 4, is_on_mic: 1, nickname: '阿狸' },
  ],
  normalizeRoomMember,
)

test('members carry what they are to the order, and sit as the seats or else the list say', () => {
  const seats = normalizeMicState({ on_mic: [{ im_user_id: 't_2', position: 4 }] })
  const views = orderMemberViews(records, order, seats, new Map())
  expect(views.map(({ id, role, name, onMic }) => [id, role, name, onMic])).toEqual([
    ['t_1', '买家', '用户 1', true],
    ['t_2', '达人', '用户 2', true],
    ['3', '房主', '用户 3', false],
    ['4', '成员', '用户 4', false],
    ['5', '观众', '阿狸', true],
  ])
  expect(views[1]?.micPosition).toBe(4)
})
