/** A room of the API server, be it a club's channel or an order's room. */
export interface Room {
  room_id: number
  room_name: string
  club_id: number
  im_group_id: string
  voice_mode: 'free' | 'host'
  max_mic: number
  password: string
  /** Who may enter a room with a password, or one for guests: they know it, or were let in. */
  admitted: Set<number>
  /** The levels of those to whom an order's room belongs; only they and their guests enter it. */
  roles?: Map<number, number>
  welcome_text: string
  announcement: string
  /** Time of joining by uid. */
  members: Map<number, string>
  /** Who gets a seat only after so many further reads of the seats. */
  seatsToCome: Map<number, number>
  /** Uids on the mic seats and in the queue, first come first. */
  seats: number[]
  queue: number[]
}

export const initialRooms = () => ({
  rooms: new Map<number, Room>(),
  /** How often the seats are read before they show whoever asked for one; 0: at once. */
  seatedAtRead: 0,
})
