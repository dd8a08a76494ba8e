import { type Calls, Refusal } from '../api/call'
import { groupBy } from '../api/groupBy'
import type { Service } from '../services/records'
import { companionsOf, levelWeightOf, serviceOf } from '../services/rules'
import type { Talent, TalentSkill } from '../talents/records'
import { talentAt } from '../talents/rules'
import type { World } from '../world'

export const skillCalls: Calls = {
  'GET /talent/games': ({ world, input, user }) => {
    const talent = input.has('talent_id')
      ? talentAt(world, input.number('talent_id'))
      : world.talents.get(user.uid)
    if (!talent) return { list: [] }
    // Others see what the talent shows. The own list says what can be taken; a paused skill takes nothing.
    const skills = talent.skills.filter(({ is_show, is_accept }) =>
      input.has('talent_id') ? is_show === 1 : is_accept === 1,
    )
    return { list: gamesOf(world, { ...talent, skills }) }
  },

  'GET /talent/skills/list': ({ world, user }) => {
    const talent = world.talents.get(user.uid)
    return talent ? skillTreeOf(world, talent) : []
  },

  'POST /talent/skills/update': ({ world, input, user }) => {
    const skill = world.talents.get(user.uid)?.skills.find(({ id }) => id === input.number('id'))
    if (!skill) throw new Refusal('技能不存在')
    const service = serviceOf(world, skill.service_id)
    const { min_price, max_price } = priceRange(service.price)
    const price = input.number('price')
    if (price !== skill.price && !isPriceOpen(service)) throw new Refusal('该服务暂不支持改价')
    if (price < min_price || price > max_price) {
      throw new Refusal(`价格需要在 ${min_price} 到 ${max_price} 之间`)
    }
    for (const field of ['price', 'is_show', 'is_accept', 'sort'] as const) {
      skill[field] = input.number(field)
    }
  },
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
      const [{ skill, service }] = level
      return {
        ...skillRecord(skill, service),
        name: service.mode_name,
        mode_id: service.mode_id,
        level_weight: levelWeightOf(service),
        skill_level: service.level_name,
        club_service_ids: level.map(({ service }) => service.id),
        services: level.map(({ skill, service }) => ({
          ...skillRecord(skill, service),
          companion: companionsOf(service),
        })),
      }
    }),
  }))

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

const skillRecord = ({ service_id, ...skill }: TalentSkill, service: Service) => ({
  ...skill,
  club_service_id: service_id,
  name: service.name,
  price_type: service.price_type,
  base_price: service.price,
  float_up_percent: 50,
  float_down_percent: 20,
  ...priceRange(service.price),
  price_editable: isPriceOpen(service),
})

/** The club keeps the highest prices to itself. */
const isPriceOpen = ({ level_name }: Service) => level_name !== '王冠'

/** How far talents may go from the club's price. */
const priceRange = (price: number) => ({
  min_price: Math.ceil(price * 0.8),
  max_price: Math.floor(price * 1.5),
})
