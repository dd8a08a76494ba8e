import { tellGroup } from '../rooms/signals'
import type { World } from '../world'
import { hallOf } from './rules'

/** Tells a club's talents what happens to a request. */
export const tellHall = (world: World, club_id: number, event: string, data: object) =>
  tellGroup(world, hallOf({ id: club_id }), 'talent_order', { event, data })
