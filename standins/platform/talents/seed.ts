import type { World } from '../world'
import { clubTalents } from './people'

const readyTalents = [
  10002, 10003, 10005, 10011, 10012, 10014, 10015, 10016, 10017, 10018, 10019, 10020,
].map((uid, place) => ({
  uid,
  games: [1 + (place % 3), 4 + (place % 2)],
  order_count: 1260 - place * 83,
  good_rate: 100 - (place % 4),
}))

export const talentCategories = ['王牌大神', '甜声陪伴', '战术教学', '娱乐开心果']

export function addTalents(world: World) {
  const services = [...world.services.values()]
  for (const [place, { games, ...talent }] of [...readyTalents, ...clubTalents].entries()) {
    const club_id = world.users.get(talent.uid)?.club_id ?? 0
    const id = 501 + place
    const offered = services.filter(
      (service) => service.club_id === club_id && games.includes(service.game_id),
    )
    world.talents.set(talent.uid, {
      id,
      uid: talent.uid,
      club_id,
      category_id: 1 + (place % talentCategories.length),
      order_count: talent.order_count,
      good_rate: talent.good_rate,
      skills: offered.map(({ id: service_id, price }, skillPlace) => ({
        id: id * 100 + skillPlace,
        service_id,
        price: Math.round(price * (1 + (place % 5) / 10)),
        is_show: 1,
        is_accept: 1,
        sort: skillPlace,
        order_count: Math.round(talent.order_count / (skillPlace + 3)),
        good_rate: talent.good_rate,
      })),
    })
  }
}
