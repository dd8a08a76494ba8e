import { groupBy } from '../api/groupBy'
import type { Club } from '../clubs/records'
import { briefOf } from '../people/views'
import type { World } from '../world'
import { examinersOf, examServicesOf } from './rules'

export function examClubOf(world: World, { id, name, logo, games }: Club) {
  const offered = world.games
    .filter((game) => games.includes(game.id))
    .map((game) => ({ ...game, talent_count: examinersOf(world, id, game.id).length }))
  return { id, name, logo, talent_count: examinersOf(world, id).length, games: offered }
}

/** A game with what can be chosen for its exam. */
export function examGameOf(world: World, clubId: number, gameId: number) {
  const offers = examServicesOf(world, clubId).filter(({ game_id }) => game_id === gameId)
  return {
    ...world.games.find(({ id }) => id === gameId),
    maps: groupBy(offers, ({ mode_id }) => mode_id).map((levels) => ({
      id: levels[0].mode_id,
      name: levels[0].mode_name,
      levels: levels.map(({ level_id, level_name, price }) => ({
        id: level_id,
        name: level_name,
        exam_price: price,
      })),
    })),
    examiners: examinersOf(world, clubId, gameId).map(({ id, uid }) => ({
      ...briefOf(world, uid),
      id,
    })),
  }
}
