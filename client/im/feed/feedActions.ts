/** What a chat lets its people do with one another. */
export interface MemberActions {
  /** People can't be mentioned, looked up or written to. */
  disableMention?: boolean
  /** They can be mentioned, but not looked up, written to or reported. */
  mentionOnly?: boolean
  /** Avatars offer profile, gift and report all the same. */
  enableAvatarActions?: boolean
}

/** Told to the screen around the chat. */
export type MemberEvent = 'mentionMember' | 'privateMessage' | 'viewProfile' | 'reportMember'
export type MessageEvent = 'recallMessage' | 'deleteMessage' | 'quoteMessage'
