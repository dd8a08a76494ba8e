/*
 * Keeps messages in threads held by the world and works out from them what one user sees of a
 * conversation. A new message joins its thread with the next sequence. What a user does to a
 * conversation is noted apart, as sequence marks and deleted ids in that user's place. Reading
 * joins the two: the thread is filtered by the place, and pages, unread counts and list entries
 * are computed anew from what remains. Since threads are shared and places are not, reading,
 * hiding or clearing by one user leaves the other's view unchanged.
 */
import { randomUUID } from 'node:crypto'
import { uidFromImUserId } from '@/shared/utils/imUserId'
import type { World } from '../world'
import type { Draft, Group, Message, Place } from './records'

/**
 * A user knows a conversation by "C2C" and the other one's id, or by "GROUP" and the group's id.
 * Both sides of a private conversation share one thread.
 */
const threadKey = (userId: string, conversationID: string) =>
  conversationID.startsWith('C2C')
    ? [userId, conversationID.slice('C2C'.length)].sort().join(' ')
    : conversationID

/**
 * An unknown conversation gives a new empty array that is not stored, so pushing onto it would be
 * lost; addMessage stores the thread itself.
 */
export const threadOf = ({ messages }: World, userId: string, conversationID: string) =>
  messages.get(threadKey(userId, conversationID)) ?? []

/**
 * Threads are kept in rising sequence, so the last entry has the highest; an empty thread gives 0,
 * which makes the first message number 1.
 */
const lastSequence = (thread: Message[]) => thread.at(-1)?.sequence ?? 0

export function addMessage(world: World, from: string, draft: Draft, minutesAgo = 0): Message {
  const conversationID = draft.conversationType + draft.to
  const thread = threadOf(world, from, conversationID)
  const message: Message = {
    ...draft,
    ID: randomUUID(),
    row: ++world.lastId,
    from,
    time: Math.floor(Date.now() / 1000) - minutesAgo * 60,
    sequence: lastSequence(thread) + 1,
    isRevoked: false,
  }
  // Stores a new array rather than extending the old one, so a thread or page taken earlier does
  // not grow under its reader.
  world.messages.set(threadKey(from, conversationID), [...thread, message])
  return message
}

export function addGroup(
  { groups }: World,
  group: Omit<Group, 'members'> & Partial<Pick<Group, 'members'>>,
) {
  // The spread comes last so that members given by the caller replace the empty set; a group with
  // the same id is overwritten.
  groups.set(group.im_group_id, { members: new Set(), ...group })
}

/** Everybody who sees a message, its sender too. */
export function audienceOf({ groups }: World, { from, to, conversationType }: Message): string[] {
  if (conversationType === 'C2C') return [from, to]
  return [...(groups.get(to)?.members ?? [])].map((uid) => `t_${uid}`)
}

export function profileOf({ users }: World, userID: string) {
  // An id that yields no uid is looked up as 0; where no user is found, nick and avatar stay
  // undefined instead of failing.
  const user = users.get(uidFromImUserId(userID) ?? 0)
  return { userID, nick: user?.nickname, avatar: user?.avatar }
}

/** A message as the SDK hands it to one user. */
export function viewOf(world: World, message: Message, userId: string) {
  const { from, to, conversationType } = message
  const isSelf = from === userId
  const { nick, avatar } = profileOf(world, from)
  // A private conversation is named after the other person: a message from t_1 to t_2 belongs to
  // C2Ct_2 for t_1 and to C2Ct_1 for t_2. A group has the same name for everybody.
  return {
    ...message,
    conversationID: conversationType + (conversationType === 'C2C' && !isSelf ? from : to),
    ...(conversationType === 'GROUP' && { groupID: to }),
    flow: isSelf ? 'out' : 'in',
    status: 'success',
    nick,
    avatar,
  }
}

export function placeOf({ places }: World, userId: string, conversationID: string): Place {
  const key = `${userId} ${conversationID}`
  const place = places.get(key) ?? {
    readUpTo: 0,
    hiddenUpTo: 0,
    clearedUpTo: 0,
    deleted: new Set<string>(),
    isPinned: false,
    messageRemindType: 'AcceptAndNotify',
  }
  // Stored even when just created, because callers change the returned object directly; without
  // this their marks would be lost.
  places.set(key, place)
  return place
}

export function markRead(world: World, userId: string, conversationID: string): void {
  const thread = threadOf(world, userId, conversationID)
  placeOf(world, userId, conversationID).readUpTo = lastSequence(thread)
}

/** It comes back with the next message. */
export function removeConversation(
  world: World,
  userId: string,
  conversationID: string,
  clearHistory: boolean,
): void {
  const place = placeOf(world, userId, conversationID)
  place.hiddenUpTo = lastSequence(threadOf(world, userId, conversationID))
  // Without clearing, the next message brings the old history back with it; with clearing,
  // sequences up to this mark stay filtered out for this user.
  if (clearHistory) place.clearedUpTo = place.hiddenUpTo
}

export function visibleTo(world: World, userId: string, conversationID: string): Message[] {
  const { clearedUpTo, deleted } = placeOf(world, userId, conversationID)
  return threadOf(world, userId, conversationID).filter(
    ({ ID, sequence }) => sequence > clearedUpTo && !deleted.has(ID),
  )
}

/** Newest last; `before` is the sequence of the oldest message that is known already. */
export function messagePage(
  world: World,
  userId: string,
  conversationID: string,
  count: number,
  before = Number.POSITIVE_INFINITY,
) {
  // With sequences 1 to 5 and a count of 2, the first page is 4 and 5 and hands out "4"; the next
  // holds 2 and 3 and hands out "2"; the last holds 1 and is completed.
  const older = visibleTo(world, userId, conversationID).filter((one) => one.sequence < before)
  const page = older.slice(-count)
  const isCompleted = page.length === older.length
  return {
    messageList: page.map((message) => viewOf(world, message, userId)),
    isCompleted,
    nextReqMessageID: isCompleted ? '' : `${page[0]?.sequence}`,
  }
}

export function conversationsOf(world: World, userId: string) {
  const uid = uidFromImUserId(userId) ?? 0
  const groups = [...world.groups.values()].filter(({ members }) => members.has(uid))
  // A private thread's key is two ids parted by a space, while a group's key has none, so the
  // length test keeps groups out.
  const peers = [...world.messages.keys()]
    .map((key) => key.split(' '))
    .filter((pair) => pair.length === 2 && pair.includes(userId))
    .map(([one, other]) => (one === userId ? other : one))
  return [...peers.map((id) => `C2C${id}`), ...groups.map((group) => `GROUP${group.im_group_id}`)]
    .map((id) => conversationOf(world, userId, id))
    .filter((conversation) => conversation !== null)
}

/** How the last message is told where it has no words. */
const textsForShow: Partial<Record<string, string>> = {
  TIMVideoElem: '[视频]',
  TIMSoundElem: '[语音]',
  TIMFaceElem: '[表情]',
}

function conversationOf(world: World, userId: string, conversationID: string) {
  const messages = visibleTo(world, userId, conversationID)
  const place = placeOf(world, userId, conversationID)
  const { readUpTo, hiddenUpTo, isPinned, messageRemindType } = place
  // Hidden at sequence 7, a conversation stays away until a visible message 8 exists. The first
  // test matters: an empty conversation that was never hidden has 0 on both sides and must still
  // be listed.
  if (hiddenUpTo > 0 && lastSequence(messages) <= hiddenUpTo) return null

  const last = messages.at(-1)
  return {
    conversationID,
    ...partyOf(world, conversationID),
    unreadCount: messages.filter((one) => one.from !== userId && one.sequence > readUpTo).length,
    lastMessage: last && {
      ...viewOf(world, last, userId),
      messageForShow: textsForShow[last.type],
    },
    isPinned,
    messageRemindType,
  }
}

function partyOf(world: World, conversationID: string) {
  if (conversationID.startsWith('C2C')) {
    return { type: 'C2C', userProfile: profileOf(world, conversationID.slice('C2C'.length)) }
  }
  const group = world.groups.get(conversationID.slice('GROUP'.length))
  const { im_group_id, name, avatar, open } = group ?? {}
  const type = open ? 'Public' : 'Work'
  return { type: 'GROUP', groupProfile: { groupID: im_group_id, name, avatar, type } }
}
