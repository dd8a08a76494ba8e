import { expect, test } from 'vitest'
import { normalizeMicState, normalizeRoomMember } from '@/client/core/api/voiceRecords'
import type { FeedItem, RoomMemberView } from '@/client/im/model/chatTypes'
import { memberRoleLabel } from './memberRoles'
import { enrichFeedMembers, overlayMicState, readEffectIds, toRoomMemberView } from './memberViews'

const viewOf = (record: object): RoomMemberView => {
  const member = normalizeRoomMember({ uid: 42, ...record })
  if (!member) throw new Error('no member')
  return toRoomMemberView(member, [])
}

test.each([
  [{}, { id: '42', name: '用户 42', role: '成员', roleLevel: 3, micPosition: 999, onMic: false }],
  [
    { nickname: ' 小满 ', member_level: 0 },
    { name: '小满', memberLevel: undefined },
  ],
  [{ role: 2 }, { role: '管理员', roleLevel: 2 }],
  [
    { role: 2, staff_tags: ['场控'] },
    { role: '场控', permissionLabel: '场控', roleLevel: 2 },
  ],
  [
    { is_speaking: '1', is_on_mic: 1 },
    { presence: 'speaking', speaking: true, onMic: true },
  ],
  [
    { appearance: { avatar_frame_static: 'a.png', chat_bubble_id: 'b1', vehicle_id: ' v1 ' } },
    { avatarFrameStatic: 'a.png', chatBubbleId: 'b1', vehicleId: 'v1' },
  ],
])('a member %j is shown with %j', (record, shown) => {
  expect(viewOf(record)).toMatchObject(shown)
})

test('a seat tells of its member what the list doesn’t know yet', () => {
  const members = [
    viewOf({ im_user_id: 't_42', member_level: 3, is_dev: true, is_on_mic: 1, mic_position: 4 }),
    viewOf({ uid: 43, is_on_mic: 1, mic_position: 2 }),
  ]
  const seat = { im_user_id: 'dev_t_42', role: 1, appearance: { chat_bubble_id: 'b1' } }
  const [seated, standing] = overlayMicState(members, normalizeMicState({ on_mic: [seat] }), [])
  expect(seated).toMatchObject({
    onMic: true,
    micPosition: 4,
    roleLevel: 1,
    isDev: false,
    memberLevel: 3,
    chatBubbleId: 'b1',
  })
  expect(standing).toMatchObject({ onMic: false, micPosition: undefined, roleLevel: 3 })
  expect(overlayMicState(members, null, [])).toEqual(members)
})

test('chat rows learn what the room knows of their senders', () => {
  const known = [
    { ...viewOf({ is_dev: true }), avatarFrameStatic: 'a.png' },
    { ...viewOf({ uid: 43, member_level: 9 }), avatarFrameStatic: 'b.png' },
  ]
  const sender = (id: string, own: Partial<RoomMemberView> = {}): RoomMemberView => ({
    id,
    name: '',
    role: '',
    avatar: '',
    presence: 'online',
    ...own,
  })
  const notice = (member?: RoomMemberView): FeedItem => ({
    type: 'notice',
    id: 'n',
    tone: 'join',
    text: '',
    member,
  })
  const feed = [
    notice(sender('t_42', { memberLevel: 2 })),
    notice(sender('dev_t_43', { avatarFrameAnimated: 'own.webp' })),
    notice(sender('t_44')),
    notice(),
  ]
  expect(enrichFeedMembers(feed, known)).toEqual([
    notice(sender('t_42', { memberLevel: 2, isDev: true, avatarFrameStatic: 'a.png' })),
    notice(sender('dev_t_43', { memberLevel: 9, isDev: false, avatarFrameAnimated: 'own.webp' })),
    notice(sender('t_44')),
    notice(),
  ])
})

test.each([
  [
    { entrance_effect_id: 'e1', vehicleId: 'v1' },
    { entranceEffectId: 'e1', vehicleId: 'v1' },
  ],
  [{ vehicle_id: 'v1', appearance: { vehicle_id: 'v2' } }, { vehicleId: 'v2' }],
  [{ vehicle_id: ' ' }, {}],
  [null, {}],
])('the effects of %j are %j', (record, ids) => {
  expect(readEffectIds(record)).toStrictEqual(ids)
})

test.each([
  [4, '场控', '客服'],
  [3, '场控', '场控'],
  [undefined, '', '成员'],
])('role level %s with the label "%s" is called %s', (roleLevel, role, label) => {
  expect(memberRoleLabel({ roleLevel, role })).toBe(label)
})
