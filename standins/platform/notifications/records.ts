/**
 * Describes a notice to one member and supplies a fresh, empty list of them on each call.
 */
export interface Notification {
  id: number
  uid: number
  type: string
  title: string
  content: string
  is_read: number
  created_at: string
  jump_type: string
  jump_id: string
  role: string
  extra: Record<string, string>
}

export const initialNotifications = () => ({ notifications: [] as Notification[] })
