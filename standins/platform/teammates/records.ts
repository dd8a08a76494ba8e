/** One side of a fixed pair of talents; the pair is mutual when the other side has it too. */
export interface Teammate {
  uid: number
  /** 1 when orders may be shared with this teammate, else 2. */
  is_cooperate: number
  created_at: string
}

/** Part of an account. */
export const initialTeammates = () => ({ teammates: [] as Teammate[] })
