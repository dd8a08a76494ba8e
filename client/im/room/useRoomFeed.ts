import { computed, ref } from 'vue'
import { keepTrying, withRetries } from '@/client/core/http/keepTrying'
import { latestOnly } from '@/client/core/http/latestOnly'
import { deleteRoomMessage, recallRoomMessage } from '@/client/core/im/chatApi'
import {
  deleteImMessage,
  joinPublicImGroup,
  revokeImMessage,
  sendGroupCustomMessage,
} from '@/client/core/im/client'
import { onImBackOnline } from '@/client/core/im/store'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { cleared, sequenceOf, withJoinNotice } from '../chat/feedItems'
import { composedMessages, faceMessage } from '../chat/outgoing'
import { useHistory } from '../chat/useHistory'
import { FaceIndex } from '../emoji/faces'
import { randomStickerToken } from '../emoji/stickers'
import type {
  ChatMessage,
  FeedItem,
  RoomFeed,
  RoomFeedOptions,
  RoomFeedSetup,
} from '../model/chatTypes'
import {
  buildVoiceRoomClearMsg,
  buildVoiceRoomDeleteMsg,
  buildVoiceRoomMoveSignal,
  type VoiceRoomDeleteMsgSignal,
} from '../signals/roomCommands'
import { holdRoomGroup, quitUnlessHeld } from './feedRegistry'
import { findRow, openRoomHistory, readSignals, withoutRemoved } from './roomHistory'
import { useFeedArrivals } from './useFeedArrivals'
import { useFeedSending } from './useFeedSending'
import { type FeedRoom, useFeedState } from './useFeedState'

const warn = failureWarner(createLogger('IM'))('房间信令读取失败')

/** For the screen of one voice room, which sets it up once the room is entered. */
export function useRoomFeed(options: RoomFeedOptions): RoomFeed {
  const state = useFeedState(options)
  const { feed, room, imReady, selfMember, selfMemberIds, selfImUserId, withBubbles, keepOnly } =
    state
  const activeRoomId = computed(() => room.value?.roomId)
  const history = useHistory({
    feed,
    show,
    open: () => openRoomHistory(roomHere()),
    onLook: () => options.onEarlierSignals && room.value && tellEarlierSignals(room.value),
  })
  const latestSignals = latestOnly({ outlivesScreen: true })
  /** Somebody may have asked the user something, and still wait for the answer. */
  const tellEarlierSignals = withRetries(
    async (asked: FeedRoom) => {
      const signals = await latestSignals(readSignals(asked.roomId))
      if (signals && room.value === asked) options.onEarlierSignals?.(signals)
    },
    (asked) => room.value === asked,
    warn,
  )
  const scrollEpoch = ref(0)
  const scrollToNewest = () => {
    scrollEpoch.value += 1
  }
  const { listen, showArrived } = useFeedArrivals(
    state,
    { clear, remove, revoke: history.revoke },
    options.memberList,
  )
  const deliver = useFeedSending(state, { join, showArrived, scrollToNewest })
  let stopListening = () => {}
  let quitGroup = async () => {}

  async function setup({
    roomId,
    imGroupId,
    welcomeText = '',
    isHeld = false,
  }: RoomFeedSetup): Promise<void> {
    const groupId = imGroupId.trim()
    if (!roomId || !groupId) throw new Error('房间公屏参数无效')
    if (room.value?.roomId !== roomId || room.value.imGroupId !== groupId) {
      void teardown()
      // Whoever comes back to the room has been welcomed.
      const welcome = isHeld ? '' : welcomeText.trim()
      room.value = {
        roomId,
        imGroupId: groupId,
        welcomeText: welcome,
        unanswered: 0,
        hasStaff: options.memberList !== undefined,
        clearedUpTo: 0,
        deletions: [],
        heardUpTo: 0,
      }
      const stops = [listen(), onImBackOnline(catchUp)]
      stopListening = () => {
        for (const stop of stops) stop()
      }
      quitGroup = holdRoomGroup(groupId, { roomId, silence: letGo })
    }
    const current = room.value
    const isThere = () => room.value === current
    const load = async () => {
      await join()
      if (!isThere() || history.isRead()) return
      await history.load()
      scrollToNewest()
    }
    await load().catch((failure) => {
      if (!isHeld) throw failure
      void keepTrying(load, isThere, failure)
    })
  }

  function catchUp(): void {
    roomHere().heardFrom = undefined
    void history.catchUp()
  }

  async function join(): Promise<void> {
    const current = room.value
    if (!current) return
    await joinPublicImGroup(current.imGroupId)
    if (room.value === current) imReady.value = true
    else await quitUnlessHeld(current.imGroupId)
  }

  function letGo(): void {
    stopListening()
    room.value = undefined
    imReady.value = false
    keepOnly([])
    history.reset()
    scrollToNewest()
  }

  async function teardown(): Promise<void> {
    letGo()
    await quitGroup()
  }

  function clear(upToSequence?: number): void {
    const current = room.value
    if (!current) return
    const shownUpTo = feed.value.map(sequenceOf).findLast(Boolean) ?? 0
    const newest = upToSequence ?? Math.max(current.heardUpTo, shownUpTo)
    current.clearedUpTo = Math.max(current.clearedUpTo, newest)
    keepOnly(cleared(feed.value, upToSequence))
    history.state.hasMore = false
    scrollToNewest()
  }

  function remove(deletion: Partial<VoiceRoomDeleteMsgSignal>): void {
    room.value?.deletions.push(deletion)
    show(feed.value)
  }

  /** What staff have removed stays away, however late the history learns of it. */
  function show(items: readonly FeedItem[]): void {
    if (room.value) keepOnly(withBubbles(withoutRemoved(items, room.value)))
  }

  async function tellGroup(signal: string): Promise<boolean> {
    if (!room.value || !imReady.value) return false
    await sendGroupCustomMessage(room.value.imGroupId, signal, true)
    return true
  }

  function roomHere() {
    if (!room.value) throw new Error('当前不在房间内')
    return room.value
  }

  /** The server answers for the messages of its history, the messaging service for live ones. */
  function placeOf({ rawId }: ChatMessage) {
    const { roomId, imGroupId } = roomHere()
    return {
      row: typeof rawId === 'number' ? { room_id: roomId, msg_id: rawId } : undefined,
      conversation: { conversationId: imGroupId, conversationType: 'GROUP' } as const,
    }
  }

  async function recall(message: ChatMessage): Promise<void> {
    const { row, conversation } = placeOf(message)
    if (row) await recallRoomMessage(row, { silent: true })
    else await revokeImMessage({ ...conversation, messageID: message.id })
    history.revoke(message)
  }

  async function deleteMessage(message: ChatMessage): Promise<void> {
    const { row, conversation } = placeOf(message)
    const room_id = activeRoomId.value ?? 0
    const msg_id = row?.msg_id ?? (await findRow(room_id, message.imMsgSeq))
    // The messaging service deletes for the own account only, and whoever enters again would see it.
    if (msg_id) await deleteRoomMessage({ room_id, msg_id }, { silent: true })
    else await deleteImMessage({ ...conversation, messageIDList: [message.id] })
    const deletion = {
      room_id,
      im_msg_id: row ? undefined : message.id,
      im_msg_seq: message.imMsgSeq,
      msg_id,
      operator_im_user_id: selfImUserId(),
    }
    remove(deletion)
    await tellGroup(buildVoiceRoomDeleteMsg(deletion)).catch(() => undefined)
  }

  return {
    feed,
    historyState: computed(() => ({ ...history.state, scrollEpoch: scrollEpoch.value })),
    activeRoomId,
    imReady,
    selfMemberIds,
    selfMentionNames: computed(() => {
      const { name, id } = selfMember()
      return ['所有人', name, id].filter(Boolean)
    }),
    setup,
    teardown,
    loadMore: history.loadMore,
    applyResolvedChatBubbles() {
      feed.value = withBubbles(feed.value)
    },
    send: (message) => deliver(() => composedMessages(message), message.quote),
    sendSticker: (kind) => deliver(() => faceMessage(FaceIndex.STICKER, randomStickerToken(kind))),
    sendOfficialEmoji: (name) => deliver(() => faceMessage(FaceIndex.OFFICIAL_EMOJI, name)),
    recall,
    deleteMessage,
    injectJoinNotice(member) {
      const before = feed.value
      feed.value = withJoinNotice(before, member)
      if (feed.value !== before) scrollToNewest()
    },
    async clearRoomMessages() {
      const isTold = await tellGroup(buildVoiceRoomClearMsg(activeRoomId.value ?? 0))
      if (isTold) {
        showArrived()
        clear()
      }
      return isTold
    },
    sendVoiceRoomMove: (move) => tellGroup(buildVoiceRoomMoveSignal(move)),
  }
}
