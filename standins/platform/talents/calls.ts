import type { Calls, Input } from '../api/call'
import { userOf } from '../people/rules'
import { briefOf } from '../people/views'
import type { World } from '../world'
import type { Talent } from './records'
import { talentCategories } from './seed'
import { talentRowOf } from './views'

export const talentCalls: Calls = {
  'GET /talent/index': ({ world, input, account }) => {
    const rows = [...world.talents.values()]
      .filter((talent) => isWanted(world, talent, input))
      .map((talent) => talentRowOf(world, talent, account))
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

  'POST /talent/follow': ({ world, input, account, user }) => {
    const followed = userOf(world, input.number('talent_id'))
    const step = account.followed_talents.delete(followed.uid) ? -1 : 1
    if (step === 1) account.followed_talents.add(followed.uid)
    followed.fans_count += step
    user.follow_count += step
  },

  'GET /talent/listByService': ({ world, input }) => {
    const serviceId = input.number('service_id')
    const keywords = input.text('keywords')
    const rows = [...world.talents.values()].flatMap((talent) => {
      const skill = talent.skills.find(({ service_id }) => service_id === serviceId)
      const { id: talent_id, order_count, good_rate } = talent
      const row = { ...briefOf(world, talent.uid), talent_id, order_count, good_rate }
      return skill && row.nickname.includes(keywords) ? [{ ...row, price: skill.price }] : []
    })
    return input.page(rows)
  },
}

function isWanted(world: World, talent: Talent, input: Input) {
  const user = userOf(world, talent.uid)
  const games = input.ids('game_category_ids')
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

function sortBy<Key extends string>(rows: Record<Key, number>[], key: Key, direction: string) {
  const sign = direction === 'desc' ? -1 : 1
  if (direction) rows.sort((one, other) => (one[key] - other[key]) * sign)
}
