export type ConversationType = 'C2C' | 'GROUP'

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
