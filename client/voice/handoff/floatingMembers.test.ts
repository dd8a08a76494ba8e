import { expect, test } from 'vitest'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { floatingMembersPush } from '@/shared/ipc/floatingPayload'
import { toFloatingMembers } from './floatingMembers'

const member = (uid: number): RoomMemberView => ({
  id: String(uid),
  uid,
  name: `用户 ${uid}`,
  role: '成员',
  avatar: '',
  presence: 'online',
  memberLevel: 3,
  onMic: uid > 220,
})

test('of a crowded room the desktop process gets as many as it takes, the seated ones first', () => {
  const crowd = Array.from({ length: 230 }, (_, index) => member(index + 1))
  const members = toFloatingMembers(crowd)
  expect(members.map(({ uid }) => uid)).toEqual([
    ...crowd.slice(220).map(({ uid }) => uid),
    ...crowd.slice(0, 190).map(({ uid }) => uid),
  ])
  expect(floatingMembersPush.safeParse({ roomId: 900, members }).success).toBe(true)
  // The session keeps them in this form, and hands them over once more.
  expect(toFloatingMembers(members)).toEqual(members)
})

test('only what the window needs crosses, and nothing without a value', () => {
  const { id, uid, name, role, avatar, onMic } = member(1)
  expect(toFloatingMembers([{ ...member(1), imUid: undefined }])).toStrictEqual([
    { id, uid, name, role, avatar, onMic },
  ])
})
