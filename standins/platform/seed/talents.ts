/*
 * Fills the world with talents and their reviews, all computed from positions in fixed lists, so
 * each start gives the same records. `addTalents` looks up each listed user and builds the skills
 * from services of that user's club, so users and services must be there first. `addReviews` then
 * walks the talents, writes four reviews for each and stores the totals on the clubs.
 */
import { beijingTime } from '../clock'
import type { World } from '../world'

const talentUids = [
  10002, 10003, 10005, 10011, 10012, 10014, 10015, 10016, 10017, 10018, 10019, 10020,
]

export const talentCategories = ['王牌大神', '甜声陪伴', '战术教学', '娱乐开心果']

const reviewTexts = [
  '节奏特别好，两小时上了三颗星！',
  '声音好听，全程很有耐心，下次还点。',
  '技术在线，输了也会复盘，学到不少。',
  '准时上线，聊得很开心。',
]

export function addTalents(world: World) {
  for (const [place, uid] of talentUids.entries()) {
    const user = world.users.get(uid)
    if (!user) continue
    // The two ranges, 1 to 3 and 4 to 5, never meet, so the pair is two different games: place 4
    // gives games 2 and 4.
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

export function addReviews(world: World) {
  const customers = [10001, 10021, 10022, 10023]
  for (const talent of world.talents.values()) {
    for (const [place, uid] of customers.entries()) {
      const id = ++world.lastId
      world.reviews.push({
        id,
        order_no: `R${id}`,
        uid,
        target_id: talent.id,
        club_id: talent.club_id,
        service_id: talent.skills[0]?.service_id ?? 0,
        star: place === 3 ? 4 : 5,
        content: reviewTexts[(place + talent.id) % reviewTexts.length] ?? '',
        photos: place === 0 ? [`${world.origin}/images/scene/review-${id}.png`] : [],
        created_at: beijingTime(-(place + 1) * 1500),
      })
    }
  }
  // Counts only after the loop above has pushed its reviews, since the total is taken from the
  // whole list.
  for (const club of world.clubs.values()) {
    club.review_count = world.reviews.filter(({ club_id }) => club_id === club.id).length
  }
}
