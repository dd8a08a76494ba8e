interface Person {
  uid: number
  nickname: string
  avatar: string
}

/** A broadcast: somebody gave a gift (type 1) or rose to a VIP level (type 2). */
export interface FeedRow {
  id: number
  type: number
  created_at: string
  content: {
    sender?: Person
    receiver?: Person
    user?: Person
    gift?: { name: string; icon: string }
    quantity?: number
    total_value?: number
    old_vip?: { id: number }
    new_vip?: { id: number; name: string; icon: string }
  }
}

/** The latest broadcast stands first. */
export const initialHome = () => ({ feed: [] as FeedRow[] })
