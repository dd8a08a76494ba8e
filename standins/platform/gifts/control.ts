import type { World } from '../world'
import { type GivenGift, giveGift } from './rules'

export const giftControl = (world: World) => ({
  /** Somebody gives a gift that costs nothing. */
  giveGift: (given: GivenGift) => giveGift(world, given),
})
