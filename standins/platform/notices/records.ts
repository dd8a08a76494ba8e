export interface Notice {
  id: number
  club_id: number
  title: string
  cover: string
  /** Text or HTML, as the club wrote it. */
  content: string
  link: string
  created_at: string
}

/** Newest first. */
export const initialNotices = () => ({ notices: [] as Notice[] })
