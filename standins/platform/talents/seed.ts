import type { World } from '../world'

const talentUids = [
  10002, 10003, 10005, 10011, 10012, 10014, 10015, 10016, 10017, 10018, 10019, 10020,
]

export const talentCategories = ['王牌大神', '甜声陪伴', '战术教学', '娱乐开心果']

export function addTalents(world: World) {
  for (const [place, uid] of talentUids.entries()) {
    const user = world.users.get(uid)
    if (!user) continue
    const games = [1 + (place % 3), 4 + (place % 2)]
    const services = [...world.services.values()].filter(
      (service) => service.club_id === user.club_id && games.includes(service.game_id),
    )
    world.talents.set(uid, {
      id: 501 + place,
      uid,
      club_id: user.club_id,
      category_id: 1 + (place % talentCategories.length),
      order_count: 1260 - place * 83,
      good_rate: 100 - (place % 4),
      skills: services.map(({ id, price }, skillPlace) => ({
        id: (501 + place) * 100 + skillPlace,
        service_id: id,
        price: price + (place % 3) * 5,
        is_show: 1,
        is_accept: 1,
        sort: skillPlace,
        order_count: 120 - skillPlace * 7,
        good_rate: 99,
      })),
    })
  }
}
