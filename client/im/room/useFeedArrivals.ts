import { onImMessagesReceived, onImMessagesRevoked } from '@/client/core/im/events'
import { isAtMentioned } from '@/client/core/im/ids'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { useSounds } from '@/client/core/sound/useSounds'
import { throttled } from '@/client/core/time/throttled'
import { appendFeedItems, type MessageRef, refOf } from '../chat/feedItems'
import { mapGiftFeedItem, mapGroupTipNotices } from '../chat/liveMessages'
import type { FeedItem } from '../model/chatTypes'
import {
  parseVoiceRoomClearMsg,
  parseVoiceRoomDeleteMsg,
  type VoiceRoomDeleteMsgSignal,
} from '../signals/roomCommands'
import { judgeRoomCommand, type RoomMemberList } from '../signals/senderRules'
import type { FeedState } from './useFeedState'

/** Where many write at once, their messages appear together. */
const showEveryMs = 200

interface FeedCommands {
  clear: (upToSequence?: number) => void
  remove: (deletion: VoiceRoomDeleteMsgSignal) => void
  revoke: (message: MessageRef) => void
}

/** What reaches the room's group: messages, gifts, and what staff do to everybody's screen. */
export function useFeedArrivals(
  { feed, room, selfMemberIds, toChatMessage, inRoom, withBubbles }: FeedState,
  { clear, remove, revoke }: FeedCommands,
  memberList?: RoomMemberList,
) {
  let waiting: NormalizedImMessage[] = []
  const showSoon = throttled(() => showArrived(), showEveryMs)

  function receive(messages: readonly NormalizedImMessage[]): void {
    const arrived = inRoom(messages)
    if (room.value) {
      room.value.heardFrom ??= arrived[0]?.sequence
      room.value.heardUpTo = arrived.at(-1)?.sequence ?? room.value.heardUpTo
    }
    waiting.push(...arrived)
    if (waiting.length) showSoon()
  }

  /** The answer to a send tells which message it has become: until then the own ones wait. */
  function showArrived(isAnswered = !room.value?.unanswered): void {
    const isHeld = ({ isSelf }: NormalizedImMessage) => isSelf && !isAnswered
    const messages = waiting.filter((message) => !isHeld(message))
    waiting = waiting.filter(isHeld)
    if (!messages.length) return
    feed.value = appendFeedItems(feed.value, withBubbles(messages.flatMap(toItems)))
    for (const message of messages) void obey(message)
    if (messages.some(mentionsUser)) useSounds().playMessageSound()
  }

  function toItems(message: NormalizedImMessage): FeedItem[] {
    const chatMessage = toChatMessage(message)
    if (chatMessage) return [{ type: 'message', id: chatMessage.id, message: chatMessage }]
    const gift = mapGiftFeedItem(message)
    return gift ? [gift] : welcomeIn(message)
  }

  /** Said once: the service tells of everybody who joins after the user, too. */
  function welcomeIn(message: NormalizedImMessage): FeedItem[] {
    const welcome = mapGroupTipNotices(message, room.value?.welcomeText ?? '')
    if (room.value && welcome.length) room.value.welcomeText = ''
    return welcome
  }

  const mentionsUser = ({ isSelf, atUserList }: NormalizedImMessage) =>
    !isSelf && isAtMentioned(atUserList, selfMemberIds.value)

  async function obey(message: NormalizedImMessage): Promise<void> {
    const current = room.value
    const deletion = parseVoiceRoomDeleteMsg(message)
    const command = deletion ?? parseVoiceRoomClearMsg(message)
    if (!command || command.room_id !== current?.roomId) return
    if ((await judgeRoomCommand(command, memberList)) !== 'obey' || room.value !== current) return
    if (deletion) remove(deletion)
    else clear(message.sequence)
  }

  function takeBack(messages: readonly NormalizedImMessage[]): void {
    showArrived()
    for (const message of inRoom(messages)) revoke(refOf(message))
  }

  return {
    showArrived,
    /** Answers how to stop it. */
    listen(): () => void {
      const stops = [onImMessagesReceived(receive), onImMessagesRevoked(takeBack)]
      return () => {
        for (const stop of stops) stop()
        waiting = []
      }
    },
  }
}
