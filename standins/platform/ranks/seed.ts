import type { World } from '../world'

/** Some would rather not be seen at the top. */
export function addRankModes(world: World) {
  for (const uid of [10023, 10126]) {
    const account = world.accounts.get(uid)
    if (account) Object.assign(account, { rank_mode: 1, counted_rank_mode: 1 })
  }
}
