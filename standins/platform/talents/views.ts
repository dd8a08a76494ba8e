import { userOf } from '../people/rules'
import { briefOf } from '../people/views'
import type { Account, World } from '../world'
import type { Talent } from './records'

/** A talent as lists show it. */
export function talentRowOf(world: World, talent: Talent, viewer: Account) {
  const { id, uid, club_id, order_count, good_rate, skills } = talent
  const { online_status, online_status_name, ...brief } = briefOf(world, uid)
  const { signature, fans_count } = userOf(world, uid)
  return {
    ...brief,
    id,
    club_id,
    club_name: brief.club?.name,
    signature,
    fans_count,
    order_count,
    good_rate,
    is_follow: viewer.followed_talents.has(uid) ? 1 : 0,
    price: skills.length > 0 ? Math.min(...skills.map(({ price }) => price)) : 0,
    status: online_status,
    status_name: online_status_name,
    game_categories: gameNamesOf(world, talent),
  }
}

/** What a user's profile says of the talent. */
export function talentBriefOf(world: World, talent: Talent, viewer: Account) {
  const { id, uid, club_id, order_count, good_rate } = talent
  const club = world.clubs.get(club_id)
  return {
    id,
    club_id,
    club_name: club?.name,
    club_logo: club?.logo,
    club_cover: club?.cover,
    club_is_official: club?.is_official === 1,
    game_categories: gameNamesOf(world, talent),
    order_count,
    good_rate,
    is_follow: viewer.followed_talents.has(uid) ? 1 : 0,
  }
}

const gameNamesOf = ({ services }: World, { skills }: Talent) =>
  [...new Set(skills.map(({ service_id }) => services.get(service_id)?.game_name))].join('、')
