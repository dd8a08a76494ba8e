import { useMemoize } from '@vueuse/core'
import { getVoiceRoomMembers } from '@/client/core/api/voice'
import { isRefusedByServer } from '@/client/core/http/request'
import { getImUserId } from '@/client/core/im/client'
import {
  IM_SYSTEM_ID,
  isSameImUser,
  isSameNumericUid,
  isSystemNoticeAccount,
  memberImUserId,
} from '@/client/core/im/ids'
import { writeLogLine } from '@/client/core/log/logger'
import { spaced } from '@/client/core/time/spaced'
import { isStaffMember } from '@/client/voice/members/memberRoles'
import { buildSettings } from '@/shared/buildSettings'
import type { RoomMemberView } from '../model/chatTypes'
import type { GiftSendPayload } from './gifts'
import type { RoomCommand, VoiceRoomMoveSignal } from './roomCommands'

/**
 * Everybody in a group can write any signal into it, and claim anything in it; only its sender is
 * what the messaging service says. These rules tell whose word counts.
 */

type Sender = string | undefined

const administrator = 'administrator'

const isSameAccount = (one: Sender, other: string) =>
  one?.trim().toLowerCase() === other.trim().toLowerCase()

/** For signals about orders and money, which only the server's own account may write. */
export const isServerSignal = ({ sender }: { sender?: string }): boolean =>
  isSameAccount(sender, buildSettings.imSignalAccount ?? administrator)

export const isSystemSignalSender = (sender: Sender): boolean =>
  isServerSignal({ sender }) ||
  isSameAccount(sender, administrator) ||
  isSameAccount(sender, IM_SYSTEM_ID)

/** What somebody does is told by themselves or by the server. */
export const maySpeakFor = (sender: Sender, imUserId: unknown): boolean =>
  !sender || isSystemSignalSender(sender) || isSameImUser(sender, imUserId)

export const isServerWordOnGifts = (sender: Sender): boolean =>
  isSystemNoticeAccount(sender) || isSystemSignalSender(sender)

export function isTrustedGiftSender(sender: Sender, gift: GiftSendPayload): boolean {
  if (isServerWordOnGifts(sender) || maySpeakFor(sender, gift.sender.uid)) return true
  writeLogLine('IM', '礼物信令发送者不可信，已忽略', { sender })
  return false
}

/** A room's members as its page holds them. */
export interface RoomMemberList {
  members: () => readonly RoomMemberView[]
  reload: () => Promise<unknown>
}

/**
 * Whether to obey a command to everybody in a room. Without its members only the server may give
 * one. "ask": the sender belongs to the room and may hold the right without being staff, which only
 * the server knows. About being moved the user can decide; other commands are dropped then too.
 */
export async function judgeRoomCommand(
  { sender, operator_im_user_id: operator }: RoomCommand,
  list?: RoomMemberList,
): Promise<'obey' | 'ask' | 'drop'> {
  if (isSystemSignalSender(sender)) return 'obey'
  const isForged = operator !== undefined && !isSameImUser(operator, sender)
  const member = isForged ? undefined : await findMember(sender, list)
  if (member) return isStaffMember(member) ? 'obey' : 'ask'
  writeLogLine('IM', '房间指令发送者无权，已忽略', { sender, operator })
  return 'drop'
}

/** A member who isn't staff invites the user once in so long. */
const invitationPause = 60_000
const lastInvitations = new Map<Sender, number>()

/**
 * A move with its verdict; none when it isn't about the user, or doesn't count. Whoever isn't staff asks
 * under the name of the member list.
 */
export async function judgeMove(
  move: VoiceRoomMoveSignal,
  list?: RoomMemberList,
): Promise<[VoiceRoomMoveSignal, 'obey' | 'ask'] | undefined> {
  if (!isSameImUser(getImUserId(), move.target_im_user_id)) return
  const verdict = await judgeRoomCommand(move, list)
  if (verdict === 'obey') return [move, verdict]
  const member = verdict === 'ask' ? await findMember(move.sender, list) : undefined
  const last = lastInvitations.get(move.sender) ?? Number.NEGATIVE_INFINITY
  if (!member || performance.now() - last < invitationPause) return
  lastInvitations.set(move.sender, performance.now())
  return [{ ...move, operator_nickname: member.name }, 'ask']
}

/** Who has just come isn't listed yet. */
async function findMember(sender: Sender, list?: RoomMemberList) {
  const find = () => list?.members().find((one) => isSameImUser(memberImUserId(one), sender))
  return find() ?? (await list?.reload().then(find, find))
}

/**
 * Whether the user is really out of a room, or the room closed, as a signal says. The server may
 * write such signals under other accounts too, so it is asked about all but its usual ones.
 */
export const isGenuineForcedLeave = async (sender: Sender, roomId: number): Promise<boolean> =>
  !sender || isSystemSignalSender(sender) || checkerOf(roomId)()

/** Anybody can have the server asked by what he writes. */
const checkerOf = useMemoize((roomId: number) => {
  let isOut = false
  const check = spaced(async () => {
    isOut = await isOutOfRoom(roomId)
  }, 1000)
  return () => check().then(() => isOut)
})

/**
 * Whether the server has the user in a room no more, as a signal says; not when it can't be reached.
 */
export const isOutOfRoom = (roomId: number): Promise<boolean> =>
  readListing(roomId).then(({ isListed }) => !isListed, isRefusedByServer)

/**
 * Whether a room's list of members lacks the user. Whoever was alone there finds an empty one, but an
 * answer without any list says nothing. Fails when it can't be read.
 */
export const isUnlisted = (roomId: number): Promise<boolean> =>
  readListing(roomId).then(({ isListed, saysNothing }) => !isListed && !saysNothing)

async function readListing(roomId: number) {
  const { list, saysNothing } = await getVoiceRoomMembers({ room_id: roomId }, { silent: true })
  return { isListed: list.some(({ uid }) => isSameNumericUid(uid, getImUserId())), saysNothing }
}
