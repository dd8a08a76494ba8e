/*
 * Fills the world with reviews that repeat from run to run, since texts, stars, writers and photos
 * follow from counters and not from chance. Talents, orders and clubs have to exist before, as the
 * reviews are built from them. The reviews of one customer are added after the rest, then
 * everything is sorted and counted.
 */
import { beijingTime } from '../clock'
import type { World } from '../world'
import { addReview } from './rules'

const texts = [
  '节奏特别好，两小时上了三颗星！',
  '声音好听，全程很有耐心，下次还点。',
  '技术在线，输了也会复盘，学到不少。',
  '准时上线，聊得很开心。',
  '',
  '连赢六把，队友都问我从哪儿找来的大神。',
  '我是纯新手，从走位开始教，一点都不嫌慢。\n晚上还把要点整理成了笔记发给我。',
  '中间我掉线了一次，等了我十分钟，还把时间补上了。',
  '指挥清楚，报点及时，就是笑声有点魔性。',
  '第三次点了，稳定发挥。',
  '今天手感一般，不过态度很好，主动多打了一把。',
  '开黑氛围拉满，三个人笑到肚子疼，截图留个纪念。',
]
/**
 * Goes with the texts by place: the lukewarm eleventh one gets the 3.
 */
const stars = [5, 5, 5, 4, 5, 5, 5, 5, 4, 5, 3, 5]

/** Most talents have a page or less; the first one has some to scroll through. */
const reviewsOf = (place: number, orders: number) =>
  Math.min(orders, place === 0 ? 40 : 2 + ((place * 5) % 17))

export function addReviews(world: World) {
  const talents = [...world.talents.values()]
  const customers = [10001, 10021, 10022, 10023, ...talents.map(({ uid }) => uid)]
  for (const [place, talent] of talents.entries()) {
    const writers = customers.filter((uid) => uid !== talent.uid)
    // The second talent, at place 1, gets 2 + 5 = 7 reviews, or fewer if their order count is
    // lower.
    for (let number = 0; number < reviewsOf(place, talent.order_count); number++) {
      const id = ++world.lastId
      const kind = (number + place) % texts.length
      // Every third review has photos: numbers 0, 3, 6 and 9 get 1, 4, 3 and 2 of them.
      const photos = Array.from(
        { length: number % 3 === 0 ? 1 + (number % 4) : 0 },
        (_, photo) => `${world.origin}/images/scene/review-${id}-${photo}.webp`,
      )
      world.reviews.push({
        id,
        order_no: `R${id}`,
        uid: writers[(place + number * 7) % writers.length] ?? 10001,
        target_id: talent.id,
        club_id: talent.club_id,
        service_id: talent.skills[0]?.service_id ?? 0,
        star: stars[kind] ?? 5,
        content: texts[kind] ?? '',
        photos,
        audit_status: 2,
        audit_error: '',
        created_at: beijingTime(-(number + 1) * (700 + place * 13)),
      })
    }
  }
  addOwnReviews(world)
  // Needed because the reviews were added talent by talent, not by time.
  world.reviews.sort((one, other) => other.created_at.localeCompare(one.created_at))
  // Runs after the last review is added and counts the passed ones only, so the number agrees with
  // the club's public list.
  for (const club of world.clubs.values()) {
    club.review_count = world.reviews.filter(
      ({ club_id, audit_status }) => club_id === club.id && audit_status === 2,
    ).length
  }
}

/** The customer's own reviews, one for each answer of the audit. */
function addOwnReviews(world: World) {
  const photo = (name: string) => `${world.origin}/images/scene/${name}.webp`
  const reviews = [
    {
      star: 5,
      content: '节奏带得很好，第三局的支援时机一听就懂。\n下次还来！',
      photos: ['review-own-0', 'review-own-1', 'review-own-2'].map(photo),
      audit_status: 2,
    },
    {
      star: 2,
      content: '私下加好友聊',
      audit_status: 3,
      audit_error: '内容含有联系方式，请修改后再评价',
    },
    { star: 4, content: '', audit_status: 0 },
  ]
  const done = [...world.orders.values()].filter(
    ({ uid, status, exam }) => uid === 10001 && status === 3 && !exam,
  )
  for (const [place, review] of reviews.entries()) {
    // Counts from the end and starts at the last but one, so the last finished order stays without
    // a review and can still get one. With fewer than four such orders, some of the samples are
    // skipped.
    const order = done.at(-place - 2)
    if (!order) continue
    order.is_reviewed = 1
    addReview(world, order, { photos: [], ...review, created_at: order.finish_time })
  }
}
