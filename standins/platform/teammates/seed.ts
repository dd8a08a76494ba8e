import { beijingTime } from '../clock'
import type { World } from '../world'

/** Every talent has some of the own club; the ready accounts don't know each other yet. */
export function addTeammates(world: World) {
  const talents = [...world.talents.values()].filter(({ club_id }) => club_id === 1)
  for (const [place, one] of talents.entries()) {
    for (const step of [4, 6]) {
      const other = talents[(place + step) % talents.length]
      if (other) relate(world, [one.uid, other.uid], step * 1000 + place)
    }
  }
  // One of them has yet to answer somebody.
  const request = { uid: 10002, is_cooperate: 1, created_at: beijingTime(-90) }
  world.accounts.get(10011)?.teammates.push(request)
}

/** Makes two talents fixed teammates of each other. */
function relate({ accounts }: World, [one, other]: [number, number], minutesAgo: number) {
  const created_at = beijingTime(-minutesAgo)
  accounts.get(one)?.teammates.push({ uid: other, is_cooperate: 1, created_at })
  accounts.get(other)?.teammates.push({ uid: one, is_cooperate: 1, created_at })
}
