/*
 * Answers the calls about talents: searching them, their skills and prices, followers, reviews and
 * teammates. A talent record is joined with its user, and each of its skills with the club's
 * service, which gives the game, mode, level and base price. Those pairs are then grouped into
 * cards or a tree. Teammate bonds are stored one-sided in the accounts, so the lists are put
 * together from both ends. Most calls name a talent by its own id, while the world keeps talents
 * by uid, hence the search in talentAt.
 */
import { beijingTime } from '../clock'
import { serviceOf } from '../orders'
import type { Account, Talent, TalentSkill, Teammate } from '../records/people'
import { talentCategories } from '../seed/talents'
import type { World } from '../world'
import { type Input, type MemberCalls, Refusal } from './call'
import { reviewOf } from './clubs'
import { groupBy } from './groupBy'
import { accountOf, briefOf, gameNamesOf, userOf } from './people'

export const talentCalls: MemberCalls = {
  'GET /talent/index': ({ world, input, account }) => {
    const rows = [...world.talents.values()]
      .filter((talent) => isWanted(world, talent, input))
      .map((talent) => rowOf(world, talent, account))
    // Both sorts may run, and the later one leads. Sorting is stable, so talents with the same
    // good_rate keep the order by price from the first pass.
    sortBy(rows, 'price', input.text('price_sort'))
    sortBy(rows, 'good_rate', input.text('good_rate_sort'))
    return input.page(rows)
  },

  'GET /talent/categories': ({ world }) =>
    talentCategories.map((name, place) => ({
      id: place + 1,
      name,
      icon: `${world.origin}/images/emblem/star-${place}.svg`,
    })),

  'GET /talent/games': ({ world, input, user }) => {
    // An unknown talent_id is refused, but a caller who leaves it out and is no talent gets an
    // empty list.
    const talent = input.has('talent_id')
      ? talentAt(world, input.number('talent_id'))
      : world.talents.get(user.uid)
    return { list: talent ? gamesOf(world, talent) : [] }
  },

  'GET /talent/skills/list': ({ world, user }) => {
    const talent = world.talents.get(user.uid)
    return talent ? skillTreeOf(world, talent) : []
  },

  'POST /talent/skills/update': ({ world, input, user }) => {
    // Looks only among the caller's own skills, so another talent's skill id is refused.
    const skill = world.talents.get(user.uid)?.skills.find(({ id }) => id === input.number('id'))
    if (!skill) throw new Refusal('技能不存在')
    // The range is taken from the club's price and not from the talent's present one, so repeated
    // changes can't creep further away. Limits are rounded inwards: a club price of 33 gives 26.4
    // and 49.5, so 27 to 49 is allowed.
    const { min_price, max_price } = priceRange(serviceOf(world, skill.service_id).price)
    const price = input.number('price')
    if (price < min_price || price > max_price) {
      throw new Refusal(`价格需要在 ${min_price} 到 ${max_price} 之间`)
    }
    // All four fields are written on every call, so the input has to carry the whole set even if
    // only one changes.
    for (const field of ['price', 'is_show', 'is_accept', 'sort'] as const) {
      skill[field] = input.number(field)
    }
  },

  'POST /talent/follow': ({ world, input, account, user }) => {
    // The number is looked up as a uid here, not as the talent's own id as in the calls that use
    // talentAt.
    const followed = userOf(world, input.number('talent_id'))
    // The call switches between following and not. delete answers true if the entry was there, so
    // step is -1 then and 1 otherwise, and it moves the fans of the one and the follows of the
    // other alike.
    const step = account.followed_talents.delete(followed.uid) ? -1 : 1
    if (step === 1) account.followed_talents.add(followed.uid)
    followed.fans_count += step
    user.follow_count += step
  },

  'GET /talent/reviewList': ({ world, input }) =>
    input.page(
      world.reviews
        .filter(({ target_id }) => target_id === input.number('talent_id'))
        .map((review) => reviewOf(world, review)),
    ),

  'GET /talent/listByService': ({ world, input }) => {
    const serviceId = input.number('service_id')
    const keywords = input.text('keywords')
    // flatMap filters and maps at once: an empty list drops a talent who lacks the service or
    // whose nickname does not match. The price shown is the talent's own.
    const rows = [...world.talents.values()].flatMap((talent) => {
      const skill = talent.skills.find(({ service_id }) => service_id === serviceId)
      const { id: talent_id, order_count, good_rate } = talent
      const row = { ...briefOf(world, talent.uid), talent_id, order_count, good_rate }
      return skill && row.nickname.includes(keywords) ? [{ ...row, price: skill.price }] : []
    })
    return input.page(rows)
  },

  'GET /talent/teammate': ({ world, input, user }) => input.page(teammatesOf(world, user.uid)),

  'GET /talent/teammates': ({ world, input }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    // 0 asks for all teammates, any other number for those with exactly that is_cooperate.
    const wanted = input.number('is_cooperate')
    const mates = teammatesOf(world, uid)
    return input.page(mates.filter((mate) => !wanted || mate.is_cooperate === wanted))
  },

  'POST /talent/teammate': ({ world, input, user, account }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    if (uid === user.uid) throw new Refusal('不能添加自己为队友')
    // Asking again changes nothing, so the first entry keeps its date and its is_cooperate.
    if (account.teammates.some((mate) => mate.uid === uid)) return
    // Only the caller's side is written. The bond becomes mutual when the other one makes the same
    // call.
    account.teammates.push({ uid, is_cooperate: 2, created_at: beijingTime() })
  },

  'DELETE /talent/teammate': ({ world, input, user, account }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    // Both sides are cleared. If the other's entry stayed, teammatesOf would still list them, as
    // it also reads who asked the caller.
    const other = accountOf(world, uid)
    account.teammates = account.teammates.filter((mate) => mate.uid !== uid)
    other.teammates = other.teammates.filter((mate) => mate.uid !== user.uid)
  },

  'POST /talent/teammate/cooperate': ({ world, input, account }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    // Only the caller's own entry counts, so someone who merely asked the caller is refused here.
    // The other side's setting is left alone.
    const mate = account.teammates.find((mate) => mate.uid === uid)
    if (!mate) throw new Refusal('对方不是你的固定队友')
    mate.is_cooperate = input.number('is_cooperate')
  },
}

function talentAt({ talents }: World, id: number) {
  const talent = [...talents.values()].find((talent) => talent.id === id)
  if (!talent) throw new Refusal('大神不存在')
  return talent
}

function isWanted(world: World, talent: Talent, input: Input) {
  const user = userOf(world, talent.uid)
  // One shared game is enough, and an empty list of games asks for none in particular. Keywords
  // are looked for in nickname and signature together.
  const games = input.ids('game_category_ids')
  // A filter that was not sent lets everybody through. The test is has and not the value, so a 0
  // that was sent still filters.
  const filters: [name: string, value: number][] = [
    ['club_id', talent.club_id],
    ['category_id', talent.category_id],
    ['gender', user.gender],
    ['status', user.online_status],
  ]
  return (
    filters.every(([name, value]) => !input.has(name) || input.number(name) === value) &&
    `${user.nickname}${user.signature}`.includes(input.text('keywords')) &&
    (games.length === 0 ||
      talent.skills.some(({ service_id }) =>
        games.includes(world.services.get(service_id)?.game_id ?? 0),
      ))
  )
}

function rowOf(world: World, talent: Talent, viewer: Account) {
  const { id, uid, club_id, order_count, good_rate, skills } = talent
  // The status leaves the brief under its old names and comes back as status and status_name, the
  // names used in rows. It stays the masked one from briefOf.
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
    price: Math.min(...skills.map(({ price }) => price)),
    status: online_status,
    status_name: online_status_name,
    game_categories: gameNamesOf(world, talent),
  }
}

/**
 * Sorts the given rows in place. An empty direction leaves them as they are, "desc" puts the
 * largest first and any other word the smallest.
 */
function sortBy<Key extends string>(rows: Record<Key, number>[], key: Key, direction: string) {
  const sign = direction === 'desc' ? -1 : 1
  if (direction) rows.sort((one, other) => (one[key] - other[key]) * sign)
}

/** A talent's skills with what the club's service says about them. */
const skillsOf = (world: World, { skills }: Talent) =>
  skills.map((skill) => ({ skill, service: serviceOf(world, skill.service_id) }))

/** Games with one skill card for each level of a mode. */
const gamesOf = (world: World, talent: Talent) =>
  groupBy(skillsOf(world, talent), ({ service }) => service.game_id).map((game) => ({
    game_id: game[0].service.game_id,
    game_name: game[0].service.game_name,
    game_icon: game[0].service.game_icon,
    list: groupBy(game, ({ service }) => service.level_id).map((level) => {
      // The first skill of the level fronts the card, while services and club_service_ids carry
      // all of them. Grouping goes by level_id without the mode, so a level id has to belong to
      // one mode. level_weight is its last digit: 23 gives 3.
      const [{ skill, service }] = level
      return {
        ...skillRecord(skill, service),
        name: service.mode_name,
        mode_id: service.mode_id,
        level_weight: service.level_id % 10,
        skill_level: service.level_name,
        club_service_ids: level.map(({ service }) => service.id),
        services: level.map(({ skill, service }) => skillRecord(skill, service)),
      }
    }),
  }))

/**
 * Starts from the same pairs as gamesOf but keeps the mode as a layer of its own, so the services
 * sit three groups deep.
 */
const skillTreeOf = (world: World, talent: Talent) =>
  groupBy(skillsOf(world, talent), ({ service }) => service.game_id).map((game) => ({
    game_id: game[0].service.game_id,
    game_name: game[0].service.game_name,
    game_icon: game[0].service.game_icon,
    list: groupBy(game, ({ service }) => service.mode_id).map((mode) => ({
      mode_id: mode[0].service.mode_id,
      name: mode[0].service.mode_name,
      list: groupBy(mode, ({ service }) => service.level_id).map((level) => ({
        level_id: level[0].service.level_id,
        skill_level: level[0].service.level_name,
        services: level.map(({ skill, service }) => skillRecord(skill, service)),
      })),
    })),
  }))

/**
 * Two prices meet here: the talent's own stays as price and the club's becomes base_price. The
 * percentages 50 and 20 state the same range that priceRange works out with 1.5 and 0.8, so they
 * have to change together.
 */
const skillRecord = (
  { service_id, ...skill }: TalentSkill,
  { name, price, price_type }: { name: string; price: number; price_type: number },
) => ({
  ...skill,
  club_service_id: service_id,
  name,
  price_type,
  base_price: price,
  float_up_percent: 50,
  float_down_percent: 20,
  ...priceRange(price),
  price_editable: true,
})

/** How far talents may go from the club's price. */
const priceRange = (price: number) => ({
  min_price: Math.ceil(price * 0.8),
  max_price: Math.floor(price * 1.5),
})

function teammatesOf(world: World, uid: number) {
  const asked = accountOf(world, uid).teammates
  // Entries of others that name this uid are turned round to carry the owner's uid. If account 7
  // lists the user, the copy here says uid 7; the stored entry is untouched.
  const askedBy = [...world.accounts].flatMap(([other, { teammates }]) =>
    teammates.filter((mate) => mate.uid === uid).map((mate): Teammate => ({ ...mate, uid: other })),
  )
  // The Set keeps a mutual teammate from appearing twice, with those the user asked first.
  const uids = new Set([...asked, ...askedBy].map((mate) => mate.uid))
  return [...uids].flatMap((mateUid) => {
    const talent = world.talents.get(mateUid)
    // A teammate without a talent record can't fill a row and is left out.
    if (!talent) return []
    const own = asked.find((mate) => mate.uid === mateUid)
    const theirs = askedBy.find((mate) => mate.uid === mateUid)
    // relation_id joins both uids into one number: 12 and 34 give 1200034. It is unique for mates
    // below 100000 and differs when seen from the other side. The date is the user's own entry's
    // if there is one, and is_cooperate falls back to 2, the value a new entry starts with.
    return {
      ...rowOf(world, talent, accountOf(world, uid)),
      relation_id: uid * 100_000 + mateUid,
      talent_id: talent.id,
      talent_uid: mateUid,
      relation_created_at: (own ?? theirs)?.created_at,
      is_mutual: own && theirs ? 1 : 0,
      is_cooperate: own?.is_cooperate ?? 2,
    }
  })
}
