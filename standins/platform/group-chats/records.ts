export interface GroupChat {
  id: number
  club_id: number
  im_group_id: string
  /** 0: may be joined; the server also lists others. */
  status: number
  name: string
  avatar: string
  intro: string
  max_member: number
}

export const initialGroupChats = () => ({
  groupChats: [] as GroupChat[],
  /** How long a club takes to let somebody in; 0: until the control says so. */
  chatApprovalMs: 0,
})

/** Part of an account: the chats that the user has asked to join. */
export const initialChatApplications = () => ({ chat_applications: new Set<number>() })
