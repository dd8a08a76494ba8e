/** A room of the API server, be it a club's channel or an order's room. */
export interface Room {
  room_id: number
  room_name: string
  club_id: number
  im_group_id: string
  voice_mode: 'free' | 'host'
  max_mic: number
  password: string
  /** Who may enter a room with a password: they have named it, or staff let them in. */
  admitted: Set<number>
  welcome_text: string
  announcement: string
  /** Time of joining by uid. */
  members: Map<number, string>
  /** Uids on the mic seats and in the queue, first come first. */
  seats: number[]
  queue: number[]
}

export const initialRooms = () => ({ rooms: new Map<number, Room>() })
