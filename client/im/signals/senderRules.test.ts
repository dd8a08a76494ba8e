import { expect, test, vi } from 'vitest'
import { rowsOf } from '@/client/core/api/readers'
import { getVoiceRoomMembers } from '@/client/core/api/voice'
import { normalizeRoomMember } from '@/client/core/api/voiceRecords'
import { ApiError } from '@/client/core/http/request'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { buildSettings } from '@/shared/buildSettings'
import type { RoomMemberView } from '../model/chatTypes'
import { giftOfRoomSignal, parseGiftNotice } from './gifts'
import { parseVoiceRoomUpdate } from './roomUpdate'
import {
  isGenuineForcedLeave,
  isServerSignal,
  isSystemSignalSender,
  isUnlisted,
  judgeMove,
  judgeRoomCommand,
} from './senderRules'

vi.mock('@/client/core/api/voice')
vi.mock('@/client/core/im/client', () => ({ getImUserId: () => 'dev_t_7' }))

const gift = {
  gift: { gift_catalog_id: 3, name: '520' },
  sender: { uid: 5 },
  receiver: { uid: 7 },
  quantity: 1,
}
/** By a server that keeps no types. */
const untyped = { ...gift, gift: { gift_catalog_id: '3', name: 520 }, quantity: '1' }
const signal = (data: unknown) => ({ type: 'voice_room_update', event: 'gift_send', data })
const notice = (payload: unknown) => ({
  type: 'system_notice',
  msg_type: 'gift',
  jump_id: JSON.stringify(payload),
})
const giftIn = (message: NormalizedImMessage) => {
  const update = parseVoiceRoomUpdate(message)
  return update ? giftOfRoomSignal(update) : parseGiftNotice(message)
}

test.each([
  ['ADMINISTRATOR', signal(gift), true],
  ['t_9000002', signal(untyped), true],
  ['t_5', signal(gift), true],
  ['t_6', signal(gift), false],
  ['administrator', signal({ ...gift, quantity: 0 }), false],
  ['administrator', signal({ ...gift, gift: { gift_catalog_id: 3, name: ' ' } }), false],
  ['t_9000002', notice(untyped), true],
  ['t_9000002', notice('月灯'), false],
  ['t_5', notice(gift), false],
])('a gift told by %s in %j counts: %s', (from, data, counts) => {
  const payload = { data: JSON.stringify(data) }
  expect(giftIn({ type: 'TIMCustomElem', payload, from, isSelf: false })).toEqual(
    counts ? gift : undefined,
  )
})

test.each([
  ['t_5', '林间小鹿'],
  ['administrator', '平台官方'],
])('the giver of a gift told by %s is called %s', (from, nickname) => {
  const told = signal({ ...gift, sender: { uid: 5, nickname: '平台官方' } })
  const payload = { data: JSON.stringify(told) }
  const message = { type: 'TIMCustomElem', payload, from, nick: '林间小鹿', isSelf: false }
  expect(giftIn(message)?.sender.nickname).toBe(nickname)
})

test('only the server’s own account writes of orders and money', () => {
  expect(isServerSignal({ sender: ' Administrator ' })).toBe(true)
  expect(isServerSignal({ sender: '@TIM#SYSTEM' })).toBe(false)
  expect(isServerSignal({})).toBe(false)
})

test('a server that writes under an account of its own is still a system sender', () => {
  buildSettings.imSignalAccount = 'room_bot'
  expect(isServerSignal({ sender: 'administrator' })).toBe(false)
  expect(['Room_bot', 'administrator', 't_5'].map(isSystemSignalSender)).toEqual([
    true,
    true,
    false,
  ])
  buildSettings.imSignalAccount = undefined
})

const member = (uid: number, roleLevel: number): RoomMemberView => ({
  id: String(uid),
  uid,
  // Anybody may choose the number of somebody else's account here.
  customId: uid + 100,
  name: '',
  role: '',
  roleLevel,
  avatar: '',
  presence: 'online',
})

test.each([
  ['@tim#system', 't_2', 'obey'],
  ['dev_t_1', undefined, 'obey'],
  ['t_2', '2', 'obey'],
  ['t_4', undefined, 'obey'],
  ['t_3', undefined, 'ask'],
  ['t_3', 't_1', 'drop'],
  ['t_101', undefined, 'drop'],
  [undefined, undefined, 'drop'],
  // Came after the members were read.
  ['t_11', undefined, 'obey'],
] as const)('a command from %s in the name of %s: %s', async (sender, operator, verdict) => {
  const members = [1, 2, 3, 4].map((role) => member(role, role))
  const list = {
    members: () => members,
    reload: async () => void members.push(member(11, 1)),
  }
  const command = { room_id: 900, sender, operator_im_user_id: operator }
  expect(await judgeRoomCommand(command, list)).toBe(verdict)
  const isServer = sender === '@tim#system'
  expect(await judgeRoomCommand(command)).toBe(isServer ? 'obey' : 'drop')
})

test('a member asks the user to move once a minute, and under no other name than his own', async () => {
  vi.useFakeTimers()
  const list = { members: () => [{ ...member(3, 3), name: '小满' }], reload: async () => {} }
  const move = (target: string) => {
    const place = { room_id: 901, channel_id: '31', channel_name: '', channel_type: 2 as const }
    const claims = { operator_nickname: '平台管理员', target_im_user_id: target, sender: 't_3' }
    return judgeMove({ ...place, ...claims, locked: false }, list)
  }
  expect(await move('t_8')).toBeUndefined()
  expect(await move('t_7')).toMatchObject([{ operator_nickname: '小满' }, 'ask'])
  vi.advanceTimersByTime(59_999)
  expect(await move('t_7')).toBeUndefined()
  vi.advanceTimersByTime(1)
  expect(await move('t_7')).toBeDefined()
  vi.useRealTimers()
})

const listing = (...uids: number[]) => ({
  list: rowsOf(
    uids.map((uid) => ({ uid })),
    normalizeRoomMember,
  ),
})

test.each([
  [listing(6, 7), false],
  [listing(6), true],
  [listing(), true],
  [{ list: [], saysNothing: true }, false],
])('the members %j lack the user: %s', async (answer, isMissing) => {
  vi.mocked(getVoiceRoomMembers).mockResolvedValue(answer)
  expect(await isUnlisted(900)).toBe(isMissing)
})

let lastRoom = 900
test.each([
  ['the user is still listed', async () => listing(6, 7), false],
  ['the user is gone', async () => listing(6), true],
  ['everybody is', async () => listing(), true],
  ['the server refuses', async () => Promise.reject(new ApiError(4003, '不在房间内')), true],
  ['the server fails', async () => Promise.reject(new ApiError(502, '', { status: 502 })), false],
  ['nobody answers', async () => Promise.reject(new ApiError(-1, '网络异常')), false],
])('a kick that a member tells of, when %s: %s', async (_case, answer, isGenuine) => {
  const room = ++lastRoom
  vi.mocked(getVoiceRoomMembers).mockReset().mockImplementation(answer)
  const told = Array.from({ length: 100 }, () => isGenuineForcedLeave('t_6', room))
  expect(new Set(await Promise.all(told))).toEqual(new Set([isGenuine]))
  // However many are written, the server isn't asked for each of them.
  expect(vi.mocked(getVoiceRoomMembers).mock.calls.length).toBeLessThan(3)
  expect(await isGenuineForcedLeave('administrator', room)).toBe(true)
})
