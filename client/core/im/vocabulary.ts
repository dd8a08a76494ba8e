/** What a page may ask of the IM host; the value travels in `action` of an `ImRequest`. */
export const ImAction = {
  LOGIN: 'login',
  LOGOUT: 'logout',
  SET_SELF_STATUS: 'setSelfStatus',
  JOIN_GROUP: 'joinGroup',
  JOIN_PUBLIC_GROUP: 'joinPublicGroup',
  QUIT_GROUP: 'quitGroup',
  SEND_GROUP_TEXT: 'sendGroupText',
  SEND_GROUP_TEXT_AT: 'sendGroupTextAt',
  SEND_GROUP_IMAGE: 'sendGroupImage',
  SEND_GROUP_VIDEO: 'sendGroupVideo',
  SEND_GROUP_AUDIO: 'sendGroupAudio',
  SEND_GROUP_CUSTOM: 'sendGroupCustom',
  SEND_GROUP_FACE: 'sendGroupFace',
  SEND_C2C_TEXT: 'sendC2cText',
  SEND_C2C_IMAGE: 'sendC2cImage',
  SEND_C2C_VIDEO: 'sendC2cVideo',
  SEND_C2C_AUDIO: 'sendC2cAudio',
  SEND_C2C_FACE: 'sendC2cFace',
  GET_MESSAGE_LIST: 'getMessageList',
  GET_GROUP_MEMBER_LIST: 'getGroupMemberList',
  GET_CONVERSATION_LIST: 'getConversationList',
  SET_MESSAGE_READ: 'setMessageRead',
  PIN_CONVERSATION: 'pinConversation',
  SET_MESSAGE_REMIND_TYPE: 'setMessageRemindType',
  DELETE_CONVERSATION: 'deleteConversation',
  REVOKE_MESSAGE: 'revokeMessage',
  DELETE_MESSAGE: 'deleteMessage',
  UPDATE_MY_PROFILE: 'updateMyProfile',
} as const
export type ImAction = (typeof ImAction)[keyof typeof ImAction]

/** What the IM host tells every window; the value travels in `type` of an `ImEvent`. */
export const ImEventType = {
  CONNECTION: 'connection',
  KICKED_OUT: 'kickedOut',
  MESSAGE_RECEIVED: 'messageReceived',
  MESSAGE_REVOKED: 'messageRevoked',
  MESSAGE_UPLOAD_PROGRESS: 'messageUploadProgress',
  CONVERSATION_UPDATED: 'conversationUpdated',
  GROUP_LIST_UPDATED: 'groupListUpdated',
  /** From the desktop process: a host has come up, with nobody logged in yet. */
  HOST_READY: 'hostReady',
} as const
export type ImEventType = (typeof ImEventType)[keyof typeof ImEventType]

export type ImConversationType = 'C2C' | 'GROUP'

export interface ImConnectionChange {
  status: 'online' | 'offline' | 'connecting' | 'kicked'
  /** Only with "kicked". */
  reason?: string
}

export interface ImCredential {
  user_id: string
  im_user_id?: string
  sdk_app_id: number
  user_sig: string
  /** Unix seconds; 0 or absent when the signature does not expire. */
  expire_at?: number
}

/** The form in which a file crosses to the IM host. */
export interface ImFileTransfer {
  name: string
  type: string
  bytes: Uint8Array<ArrayBuffer>
}

export interface ImImageInfo {
  url?: string
  URL?: string
  width?: number
  height?: number
  size?: number
  type?: number
}

export interface ImMessagePayload {
  [field: string]: unknown
  data?: unknown
  description?: unknown
  extension?: unknown
  text?: unknown
  imageInfoArray?: ImImageInfo[]
}

/** The one message record that leaves the IM host. */
export interface NormalizedImMessage {
  ID?: string
  id?: string
  type?: string
  payload?: ImMessagePayload
  from?: string
  to?: string
  /** Unix seconds. */
  time?: number
  flow?: string
  nick?: string
  nameCard?: string
  avatar?: string
  conversationID?: string
  conversationType?: string
  groupID?: string
  cloudCustomData?: string
  status?: string
  isSelf: boolean
  isRead?: boolean
  isRevoked?: boolean
  atUserList?: string[]
  sequence?: number
}

export interface ConversationSummary {
  /** The peer's messaging id or the group's id. */
  conversationId: string
  /** "C2C" or "GROUP" before the id, as the messaging service writes it. */
  conversationKey: string
  conversationType: ImConversationType
  kind: 'system' | 'group' | 'user'
  title: string
  avatar?: string
  unreadCount: number
  /** Unix seconds. */
  lastMessageTime?: number
  lastMessagePreview: string
  isPinned: boolean
  isMuted?: true
}

export interface ImMessageListPage {
  messageList: NormalizedImMessage[]
  isCompleted: boolean
  nextReqMessageID: string
}

export interface ImGroupMember {
  userID: string
  nick?: string
  nameCard?: string
  avatar?: string
  role?: string
}

export interface ImGroupMemberPage {
  memberList: ImGroupMember[]
  offset?: number | string
}

export interface ImSentMessage {
  message: NormalizedImMessage
}

export interface ImGroupJoin {
  ok: true
  alreadyJoined: boolean
}
