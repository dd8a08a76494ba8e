import { ref } from 'vue'
import { pending } from '@/client/core/pending'
import type { RoomFeed, RoomFeedOptions } from '../model/chatTypes'

const refused = async () => false

/** For the screen of one voice room, which sets it up once the room is entered. */
export const useRoomFeed = pending(
  (_options: RoomFeedOptions): RoomFeed => ({
    feed: ref([]),
    historyState: ref({
      page: 0,
      total: 0,
      hasMore: false,
      historyLoading: false,
      loadingMore: false,
      scrollEpoch: 0,
    }),
    activeRoomId: ref(),
    imReady: ref(false),
    selfMemberIds: ref([]),
    selfMentionNames: ref([]),
    async setup() {},
    async teardown() {},
    async loadMore() {},
    applyResolvedChatBubbles() {},
    send: refused,
    sendSticker: refused,
    sendOfficialEmoji: refused,
    async recall() {},
    async deleteMessage() {},
    injectJoinNotice() {},
    clearRoomMessages: refused,
    sendVoiceRoomMove: refused,
  }),
)
