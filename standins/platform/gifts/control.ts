import type { World } from '../world'
import { giveGift, type RoomGift } from './rules'

export const giftControl = (world: World) => ({
  /** Somebody gives a gift in a room, named as in the catalogue. */
  giveGift: (given: RoomGift) => giveGift(world, given),
})
