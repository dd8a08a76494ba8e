import { accountOf } from '../people/rules'
import type { World } from '../world'

/** Whether a talent shares orders with another: both are teammates, and the first wants to. */
export const sharesOrdersWith = (world: World, uid: number, other: number) =>
  accountOf(world, uid).teammates.some((mate) => mate.uid === other && mate.is_cooperate === 1) &&
  accountOf(world, other).teammates.some((mate) => mate.uid === uid)
