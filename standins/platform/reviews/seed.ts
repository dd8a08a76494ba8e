import { beijingTime } from '../clock'
import type { World } from '../world'

const reviewTexts = [
  '节奏特别好，两小时上了三颗星！',
  '声音好听，全程很有耐心，下次还点。',
  '技术在线，输了也会复盘，学到不少。',
  '准时上线，聊得很开心。',
]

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
  for (const club of world.clubs.values()) {
    club.review_count = world.reviews.filter(({ club_id }) => club_id === club.id).length
  }
}
