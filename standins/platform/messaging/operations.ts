/*
 * Binds the messaging operations to one user and runs them against the shared world. A call first
 * checks what the user may do, then changes threads, places or group members, and last pushes the
 * news to whoever is concerned. Refusals carry a code for the client, while other failures are
 * plain errors. Changes to a user's own place are told to that user alone, whereas messages and
 * revocations go out to their whole audience.
 */
import { randomUUID } from 'node:crypto'
import { uidFromImUserId } from '@/shared/utils/imUserId'
import { Refusal } from '../api/call'
import type { World } from '../world'
import {
  addMessage,
  conversationsOf,
  markRead,
  messagePage,
  placeOf,
  profileOf,
  removeConversation,
  threadOf,
  viewOf,
} from './conversations'
import { deliver, revoke, tellConversations } from './delivery'
import type { Draft } from './records'

interface SentFile {
  type: string
  size: number
  duration?: number
  /** Came ahead of the call. */
  bytes: Buffer
}

/**
 * Keeps the bytes under a fresh key and answers the payload that fits the type. A sound's duration
 * is turned from milliseconds into whole seconds, 6400 becoming 6; a video's is passed on as it
 * came.
 */
function storeFile({ files, origin }: World, { type, size, duration = 0, bytes }: SentFile) {
  const key = `messages/${randomUUID()}`
  files.set(key, { type, bytes })
  const url = `${origin}/storage/${key}`
  if (type.startsWith('image/')) return { imageInfoArray: [{ type: 1, url, size }] }
  if (type.startsWith('video/')) return { videoUrl: url, videoSecond: duration, videoSize: size }
  return { url, second: Math.round(duration / 1000), size }
}

interface MessageRef {
  ID: string
  conversationID: string
}

/** What a signed-in user may ask, by the names of the SDK's operations. */
export function operationsOf(world: World, userId: string) {
  const { clients } = world
  const uid = uidFromImUserId(userId) ?? 0

  function tellGroups() {
    const joined = [...world.groups.values()].filter(({ members }) => members.has(uid))
    const list = joined.map(({ im_group_id }) => ({ groupID: im_group_id }))
    clients.push([userId], 'GROUP_LIST_UPDATED', () => list)
  }

  function tellOfJoin(to: string) {
    const payload = { operationType: 1, userIDList: [userId] }
    const tip = { conversationType: 'GROUP', to, type: 'TIMGroupTipElem', payload } as const
    // The sender is a system id and not the new member, because deliver leaves out a message's
    // sender and the new member should get the tip too.
    deliver(world, addMessage(world, '@TIM#SYSTEM', tip))
  }

  return {
    sendMessage(draft: Draft) {
      const { to, conversationType } = draft
      if (conversationType === 'C2C' && !world.users.has(uidFromImUserId(to) ?? 0)) {
        throw new Refusal('Invalid sender or receiver identifier', 20003)
      }
      // A group that doesn't exist is refused in the same way as one the user isn't in.
      if (conversationType === 'GROUP' && !world.groups.get(to)?.members.has(uid)) {
        throw new Refusal('only group member can send message', 10007)
      }
      const file = draft.payload.file as SentFile | undefined
      // The stored form replaces the whole payload, so the raw bytes never enter the thread. This
      // comes after the checks, so a refused message leaves no file behind.
      const payload = file ? storeFile(world, file) : draft.payload
      const message = addMessage(world, userId, { ...draft, payload })
      deliver(world, message)
      return { message: viewOf(world, message, userId) }
    },

    getMessageList(query: { conversationID: string; count: number; nextReqMessageID?: string }) {
      // An absent or empty id becomes undefined, which makes messagePage start from the newest
      // message. Sequences begin at 1, so treating 0 as absent loses nothing.
      const before = Number(query.nextReqMessageID) || undefined
      return messagePage(world, userId, query.conversationID, query.count, before)
    },

    revokeMessage({ ID, conversationID }: MessageRef) {
      const message = threadOf(world, userId, conversationID).find((one) => one.ID === ID)
      // Covers an unknown ID as well: nothing found gives undefined, which is not the user's id.
      if (message?.from !== userId) throw new Error('message can not be revoked')
      revoke(world, message, userId)
    },

    deleteMessage(messages: MessageRef[]) {
      for (const { ID, conversationID } of messages) {
        // Noted in this user's place alone; the message stays in the thread for the others.
        placeOf(world, userId, conversationID).deleted.add(ID)
      }
    },

    joinGroup({ groupID }: { groupID: string }) {
      const group = world.groups.get(groupID)
      // Membership is tested first, so a member of a closed group hears of the membership and not
      // that joining is impossible. The second test also stops a group that doesn't exist.
      if (group?.members.has(uid)) throw new Refusal('already group member', 10013)
      if (!group?.open) throw new Error('group can not be joined')
      group.members.add(uid)
      tellGroups()
      // Whoever joins is answered first, and hears of it like everybody in the group.
      queueMicrotask(() => tellOfJoin(groupID))
    },

    quitGroup({ groupID }: { groupID: string }) {
      // Leaving an unknown group, or one the user isn't in, changes nothing and raises no error.
      world.groups.get(groupID)?.members.delete(uid)
      tellGroups()
    },

    getGroupMemberList(query: { groupID: string; count: number; offset?: number | string }) {
      // With 5 members and a count of 2, the offsets handed back are 2, then 4, then 0; zero says
      // that the end is reached.
      const start = Number(query.offset ?? 0)
      const end = start + query.count
      const members = [...(world.groups.get(query.groupID)?.members ?? [])]
      return {
        memberList: members.slice(start, end).map((member) => profileOf(world, `t_${member}`)),
        offset: end < members.length ? end : 0,
      }
    },

    getConversationList: () => ({ conversationList: conversationsOf(world, userId) }),

    setMessageRead: ({ conversationID }: { conversationID: string }) =>
      markRead(world, userId, conversationID),

    pinConversation(change: { conversationID: string; isPinned: boolean }) {
      placeOf(world, userId, change.conversationID).isPinned = change.isPinned
      tellConversations(world, [userId])
    },

    setMessageRemindType(change: { userID?: string; groupID?: string; messageRemindType: string }) {
      const conversationID = change.groupID ? `GROUP${change.groupID}` : `C2C${change.userID}`
      placeOf(world, userId, conversationID).messageRemindType = change.messageRemindType
      tellConversations(world, [userId])
    },

    deleteConversation(change: { conversationIDList: string[]; clearHistoryMessage: boolean }) {
      // All removals come before the push below, so the client gets one list that already lacks
      // them all.
      for (const conversationID of change.conversationIDList) {
        removeConversation(world, userId, conversationID, change.clearHistoryMessage)
      }
      tellConversations(world, [userId])
    },
  }
}
