/*
 * Checks how a pick of a game or a mode fills in the filters below it, and which services then
 * pass. The three games differ in shape: one mode with one level, two modes, and a mode without
 * levels. The filters for a mode are made with pickGame and pickMode in turn, as each pick builds
 * on the filters before it.
 */
import { expect, test } from 'vitest'
import { type TalentSkillGame, toTalentSkillGame } from './skillApi'
import { filterSkills, noSkillFilters, pickGame, pickMode } from './skillFilters'

/** Each mode by the ids of its levels; a level's one service has the same id. */
const game = (game_id: number, modes: Record<number, number[]>) =>
  toTalentSkillGame({
    game_id,
    game_name: `游戏 ${game_id}`,
    list: Object.entries(modes).map(([mode_id, levels]) => ({
      mode_id,
      list: levels.map((level_id) => ({ level_id, services: [{ id: level_id }] })),
    })),
  }) as TalentSkillGame

const small = game(1, { 11: [111] })
const wide = game(2, { 21: [211, 212], 22: [221] })
/**
 * Its one mode has no level and so no service, which is why filterSkills drops it even with no
 * filter set.
 */
const empty = game(3, { 31: [] })
const games = [small, wide, empty]

test.each([
  ['the only mode and level pick themselves', '1', { game: '1', mode: '11', level: '111' }],
  ['several modes are left to choose from', '2', { game: '2', mode: 'all', level: '' }],
  ['all games leave nothing more to choose', 'all', noSkillFilters],
])('%s', (_, picked, filters) => {
  expect(pickGame(games, picked)).toEqual(filters)
})

test.each([
  ['21', { game: '2', mode: '21', level: 'all' }, [211, 212]],
  ['22', { game: '2', mode: '22', level: '221' }, [221]],
  ['all', { game: '2', mode: 'all', level: '' }, [211, 212, 221]],
])('mode %s of a game with two', (picked, filters, services) => {
  // pickGame leaves the mode at "all" here, since game 2 has two modes; pickMode then keeps only
  // the game from that.
  const next = pickMode(games, pickGame(games, '2'), picked)
  expect(next).toEqual(filters)
  const [group] = filterSkills(games, next)
  expect(group?.entries.map(({ service }) => service.id)).toEqual(services)
})

test('a game without services has no heading', () => {
  expect(filterSkills(games, noSkillFilters).map(({ game }) => game)).toEqual([small, wide])
})
