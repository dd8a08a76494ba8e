/** What is drawn of somebody; the members of a room can be passed as they are. */
export interface Person {
  name: string
  avatar?: string
  avatarFrameStatic?: string
  avatarFrameAnimated?: string
  /** The honour level. */
  memberLevel?: number
  isDev?: boolean
}
