import type { World } from '../world'
import { RemovalReason } from './MediaRooms'
import type { Change } from './protocol'

type Choice = Pick<Change, 'uid' | 'room'>

/** Every one for a user, a room, or all of them. */
export const realtimeControl = ({ media }: World) => ({
  /** Changes callbacks, answers and surroundings of the SDK, now and in later rooms. */
  changeMedia: (change: Change) => media.change(change),

  /** Lets the SDK say something by itself, such as `onError`. */
  sayMedia: ({ name, record = {}, ...choice }: Choice & { name: string; record?: object }) => {
    for (const { guest } of media.seatsOf(choice)) guest.say(name, { ...record })
  },

  removeFromMedia: (choice: Choice) => {
    const reason = choice.uid === undefined ? RemovalReason.ROOM_CLOSED : RemovalReason.REMOVED
    for (const seat of media.seatsOf(choice)) seat.remove(reason)
  },

  cutMedia: (cut: { uid: number; seconds: number }) => media.cut(cut),
})
