import type { Refusal } from '../api/call'

type ConversationType = 'C2C' | 'GROUP'

/** What a sender writes; the rest of a message is the service's. */
export interface Draft {
  /** A user's messaging id or a group's id. */
  to: string
  conversationType: ConversationType
  type: string
  payload: Record<string, unknown>
  cloudCustomData?: string
}

export interface Message extends Draft {
  ID: string
  /** Number of the message's row in the API's history. */
  row: number
  from: string
  /** Unix seconds. */
  time: number
  /** Grows by one with each message of a conversation. */
  sequence: number
  isRevoked: boolean
}

/** How one user has left a conversation; the numbers are sequences. */
export interface Place {
  readUpTo: number
  hiddenUpTo: number
  clearedUpTo: number
  deleted: Set<string>
  isPinned: boolean
  messageRemindType: string
}

/** A messaging group: of a room, a club's group chat or an accept-order hall. */
export interface Group {
  im_group_id: string
  name: string
  avatar: string
  /** Who receives its messages. */
  members: Set<number>
  /** Whether anybody may join. */
  open: boolean
}

export const initialMessaging = () => ({
  /** By id: groups of rooms, clubs' group chats and accept-order halls alike. */
  groups: new Map<string, Group>(),
  /** Conversations by the ids of both people, or by "GROUP" and the group's id. */
  messages: new Map<string, Message[]>(),
  /** How each user has left each conversation. */
  places: new Map<string, Place>(),
  /** What the next call of any client gets in place of its answer. */
  messagingFailure: null as Refusal | null,
  messagingManners: {
    /** Whoever has lost their line gets the messages that came meanwhile. */
    tellsMissed: true,
    /** Milliseconds after a login in which no call is taken. */
    readyAfter: 0,
  },
})
