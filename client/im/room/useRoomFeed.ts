import { ref } from 'vue'
import { joinPublicImGroup, sendGroupCustomMessage } from '@/client/core/im/client'
import { pending } from '@/client/core/pending'
import type { RoomFeed, RoomFeedOptions } from '../model/chatTypes'
import { buildVoiceRoomMoveSignal } from '../signals/roomCommands'
import { holdRoomGroup } from './feedRegistry'

const refused = async () => false

/** For the screen of one voice room, which sets it up once the room is entered. */
export const useRoomFeed = pending((_options: RoomFeedOptions): RoomFeed => {
  const imReady = ref(false)
  let groupId = ''
  let letGo: undefined | (() => Promise<void>)

  return {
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
    imReady,
    selfMemberIds: ref([]),
    selfMentionNames: ref([]),
    /** The room's signals come through its group. */
    async setup({ roomId, imGroupId }) {
      letGo = holdRoomGroup(imGroupId, { roomId, silence() {} })
      await joinPublicImGroup(imGroupId)
      groupId = imGroupId
      imReady.value = true
    },
    async teardown() {
      imReady.value = false
      await letGo?.()
    },
    async loadMore() {},
    applyResolvedChatBubbles() {},
    send: refused,
    sendSticker: refused,
    sendOfficialEmoji: refused,
    async recall() {},
    async deleteMessage() {},
    injectJoinNotice() {},
    clearRoomMessages: refused,
    async sendVoiceRoomMove(move) {
      if (!imReady.value) return false
      await sendGroupCustomMessage(groupId, buildVoiceRoomMoveSignal(move), true)
      return true
    },
  }
})
