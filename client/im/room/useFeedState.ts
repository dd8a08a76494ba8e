import { computed, ref, shallowRef } from 'vue'
import { isMessageInGroup, isObjectLike } from '@/client/core/im/messages'
import { identityKeySet } from '@/client/core/im/roomIdentity'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { releaseFiles, withChatBubbles } from '../chat/feedItems'
import { mapImMessageToChatMessage } from '../chat/liveMessages'
import { chatUserIdOf } from '../chat/quotes'
import type { ChatMessage, FeedItem, RoomFeedOptions, RoomFeedSetup } from '../model/chatTypes'
import type { VoiceRoomDeleteMsgSignal } from '../signals/roomCommands'

/** The room whose chat is shown, from its setup on. */
export interface FeedRoom extends Required<Omit<RoomFeedSetup, 'isHeld'>> {
  /** Messages of the user that are on their way. */
  unanswered: number
  /** Staff may clear the screen for everybody. */
  hasStaff: boolean
  /** The place of the newest message that was there when somebody cleared the screen, or 0. */
  clearedUpTo: number
  /** What staff have deleted. */
  deletions: Partial<VoiceRoomDeleteMsgSignal>[]
  /** The place of the first message that came since the user is here, or back: from there on he hears all. */
  heardFrom?: number
  /** The place of the last that came, signals too, or 0. */
  heardUpTo: number
}

export type FeedState = ReturnType<typeof useFeedState>

/** What the parts of a room's chat share. */
export function useFeedState({ selfMember, ...options }: RoomFeedOptions) {
  const feed = shallowRef<readonly FeedItem[]>([])
  const room = shallowRef<FeedRoom>()
  const imReady = ref(false)

  const selfMemberIds = computed(() => [
    ...identityKeySet([selfMember(), ...(options.selfMemberIds?.() ?? [])]),
  ])
  const selfImUserId = () => options.selfImUserId?.().trim() || chatUserIdOf(selfMember())

  return {
    feed,
    room,
    imReady,
    selfMember,
    selfMemberIds,
    selfImUserId,

    toChatMessage: (message: NormalizedImMessage): ChatMessage | undefined =>
      mapImMessageToChatMessage(message, selfImUserId()),

    inRoom: (messages: readonly NormalizedImMessage[]): NormalizedImMessage[] =>
      messages.filter(
        (message) =>
          isObjectLike(message) && isMessageInGroup(message, room.value?.imGroupId ?? ''),
      ),

    withBubbles: (items: readonly FeedItem[]) =>
      withChatBubbles(items, options.resolveMemberChatBubbleId),

    /** Takes everything else off the screen. */
    keepOnly(items: readonly FeedItem[]): void {
      releaseFiles(feed.value, items)
      feed.value = items
    },
  }
}
