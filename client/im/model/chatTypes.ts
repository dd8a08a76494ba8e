import type { Ref } from 'vue'
import type { ServerId } from '@/client/core/api/voiceRecords'
import type { GiftSendPayload } from '../signals/gifts'
import type { VoiceRoomMove } from '../signals/roomCommands'
import type { VoiceRoomUpdateSignal } from '../signals/roomUpdate'
import type { RoomMemberList } from '../signals/senderRules'

/** Somebody as seats, member lists, chat rows and notices show them. All ids tell who it is. */
export interface RoomMemberView {
  id: string
  uid?: ServerId
  customId?: ServerId
  imUid?: string
  imUserId?: string
  userId?: string
  ownerUid?: ServerId
  name: string
  /** A label; empty for senders that only messaging knows. */
  role: string
  /** 1 super administrator, 2 administrator, 3 member, 4 customer service. */
  roleLevel?: number
  permissionLabel?: string
  avatar: string
  presence: 'online' | 'speaking'
  speaking?: boolean
  onMic?: boolean
  /** 999 when the room doesn't say. */
  micPosition?: number
  isDev?: boolean
  memberLevel?: number
  avatarFrameStatic?: string
  avatarFrameAnimated?: string
  /** These three are ids of the appearance catalogue. */
  chatBubbleId?: string
  entranceEffectId?: string
  vehicleId?: string
  /** Which bubble they wear is still being asked. */
  chatBubblePending?: boolean
}

export type StickerKind = 'dice' | 'rps'

/**
 * `url` is what the chat shows: the user's own file from this computer, of others' pictures the small
 * size. The whole file is at `remoteUrl` then, of own ones once they are sent.
 */
interface MediaAddress {
  url: string
  remoteUrl?: string
}

/** Durations are in whole seconds. */
export type MessageContent =
  | { type: 'text'; text: string }
  | ({
      type: 'image'
      width?: number
      height?: number
      alt: string
      /** Of the user's own picture: what others are shown. */
      smallUrl?: string
    } & MediaAddress)
  | ({ type: 'video'; coverUrl?: string; duration?: number } & MediaAddress)
  | ({ type: 'audio'; duration: number; label: string } & MediaAddress)
  | { type: 'file'; name: string; size?: number }
  | { type: 'location'; title: string; address?: string }
  | {
      type: 'sticker'
      kind: StickerKind
      value: string
      /** Rolls before it shows its value. */
      animate: boolean
    }
  | { type: 'official-emoji'; url: string; name: string; label: string }
  | {
      type: 'card'
      title: string
      description: string
      actionLabel: string
      action: { kind: 'order_room_invite'; roomId: number; orderNo: string }
    }
  | { type: 'emoji-unsupported' | 'unsupported' | 'expired' }

/** What an answer keeps of the message it answers; it travels with the answer. */
export interface MessageQuote {
  id: string
  /** The sender's messaging id. */
  uid: string
  user: string
  /** For all but texts a word in brackets, such as "[图片]". */
  text: string
  type: 'text' | 'image' | 'video' | 'audio' | 'face'
  /** Milliseconds since the epoch. */
  timestamp?: number
  imageUrl?: string
  videoUrl?: string
  coverUrl?: string
  /** Seconds. */
  videoDuration?: number
  audioUrl?: string
  /** Milliseconds. */
  audioDuration?: number
  /** 1 sticker, 2 official emoji. */
  faceIndex?: number
  faceData?: string
}

export interface ChatMessage {
  id: string
  /** The messaging service's id, or the number of the server's history row. */
  rawId?: ServerId
  /** The only key that a live message and its history row share. */
  imMsgSeq?: number
  member: RoomMemberView
  /** Milliseconds since the epoch. */
  timestamp?: number
  revoked?: boolean
  atUserIds?: string[]
  quote?: MessageQuote
  content: MessageContent
}

/** An entry of a room's chat; timestamps are in milliseconds since the epoch. */
export type FeedItem =
  | {
      type: 'message'
      id: string
      message: ChatMessage
      /** The user's own, on its way. */
      optimistic?: boolean
    }
  | {
      type: 'notice'
      id: string
      tone: 'join' | 'system' | 'notice'
      text: string
      timestamp?: number
      /** Who joined. */
      member?: RoomMemberView
    }
  | { type: 'gift'; id: string; gift: GiftSendPayload; imMsgSeq?: number; timestamp?: number }

/** What the composer hands over to be sent. */
export interface ComposerSendPayload {
  text: string
  /** In the order of the text, with repeats. */
  atUserIds: string[]
  images: File[]
  videos: File[]
  audios: File[]
  quote?: MessageQuote
}

/** Asks the composer to mention somebody; each request needs an id of its own. */
export interface MentionRequest {
  id: ServerId
  member: RoomMemberView
}

/** Asks the composer to answer a message; each request needs an id of its own. */
export interface QuoteRequest {
  id: ServerId
  quote: MessageQuote
}

export interface RoomFeedHistoryState {
  hasMore: boolean
  historyLoading: boolean
  loadingMore: boolean
  /** Every increase asks the list to jump to the newest message. */
  scrollEpoch: number
}

export interface RoomFeedOptions {
  selfMember: () => RoomMemberView
  /** Further ids of the user. */
  selfMemberIds?: () => readonly unknown[]
  selfImUserId?: () => string
  /** The bubble of a sender whose message names none. */
  resolveMemberChatBubbleId?: (member: Pick<RoomMemberView, 'id' | 'uid'>) => string | undefined
  /**
   * Staff among them may clear the screen and delete messages; without them only the server may.
   * For club channels: role levels have another meaning in other rooms.
   */
  memberList?: RoomMemberList
  /**
   * All that the room's group was told so far, oldest first: on entering, and whenever something may have
   * been missed. Most is told several times.
   */
  onEarlierSignals?: (signals: VoiceRoomUpdateSignal[]) => void
}

export interface RoomFeedSetup {
  roomId: number
  imGroupId: string
  welcomeText?: string
  /** The user is in the room already, and stays there whatever fails: it is tried again. */
  isHeld?: boolean
}

/**
 * The chat of a voice room. Its actions fail with errors whose text can be shown; those that answer
 * a boolean say false when they were refused, and nothing was sent.
 */
export interface RoomFeed {
  feed: Readonly<Ref<readonly FeedItem[]>>
  historyState: Readonly<Ref<Readonly<RoomFeedHistoryState>>>
  activeRoomId: Readonly<Ref<number | undefined>>
  /** The room's group is joined: messages can be sent. */
  imReady: Readonly<Ref<boolean>>
  selfMemberIds: Readonly<Ref<readonly string[]>>
  selfMentionNames: Readonly<Ref<readonly string[]>>
  setup: (room: RoomFeedSetup) => Promise<void>
  /** Quits the room's group; a screen whose room goes on floating leaves its feed alone. */
  teardown: () => Promise<void>
  loadMore: () => Promise<void>
  /** Once more is known of who wears which bubble. */
  applyResolvedChatBubbles: () => void
  send: (message: Partial<ComposerSendPayload>) => Promise<boolean>
  sendSticker: (kind: StickerKind) => Promise<boolean>
  /** By its file name. */
  sendOfficialEmoji: (name: string) => Promise<boolean>
  recall: (message: ChatMessage) => Promise<void>
  deleteMessage: (message: ChatMessage) => Promise<void>
  injectJoinNotice: (member: RoomMemberView) => void
  clearRoomMessages: () => Promise<boolean>
  sendVoiceRoomMove: (move: VoiceRoomMove) => Promise<boolean>
}
