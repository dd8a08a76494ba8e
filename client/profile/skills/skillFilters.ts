/*
 * Narrows the services of the games by three filters that depend on each other: game, mode and
 * level. pickGame and pickMode clear what lies below the pick, then let pickOnlyChoice fill in a
 * choice that has a single option. chosenSkill turns the filter texts back into records for the
 * picks and for skillSelects; a text that matches no id, such as "all", gives no record.
 * filterSkills needs no such lookup and compares the texts with the ids directly.
 */
import type { TalentService, TalentSkillGame, TalentSkillMode } from './skillApi'

const all = 'all'

/** Each holds an id as text, "all", or nothing while there is nothing to choose from. */
interface SkillFilters {
  game: string
  mode: string
  level: string
}

export const noSkillFilters: SkillFilters = { game: all, mode: '', level: '' }

/**
 * An empty filter is as open as "all": the game "all" with an empty mode and level is unfiltered,
 * while game "2" with mode "all" is filtered.
 */
export const isFiltered = (filters: SkillFilters): boolean =>
  Object.values(filters).some((filter) => filter && filter !== all)

type Games = readonly TalentSkillGame[]

/**
 * Each search runs within the record found before it, so without a game there is neither a mode
 * nor a level.
 */
export function chosenSkill(games: Games, { game, mode, level }: SkillFilters) {
  const chosenGame = games.find(({ game_id }) => String(game_id) === game)
  const chosenMode = chosenGame?.list.find(({ mode_id }) => String(mode_id) === mode)
  const chosenLevel = chosenMode?.list.find(({ level_id }) => String(level_id) === level)
  return { game: chosenGame, mode: chosenMode, level: chosenLevel }
}

export function pickGame(games: Games, game: string): SkillFilters {
  const filters = { game, mode: '', level: '' }
  // Only a game that was found offers modes; for "all" the mode stays empty, which gives the same
  // values as noSkillFilters.
  if (chosenSkill(games, filters).game) filters.mode = all
  return pickOnlyChoice(games, filters)
}

/**
 * Takes only the game from the old filters, so no level of the former mode is left behind.
 */
export function pickMode(games: Games, { game }: SkillFilters, mode: string): SkillFilters {
  const filters = { game, mode, level: '' }
  if (chosenSkill(games, filters).mode) filters.level = all
  return pickOnlyChoice(games, filters)
}

/**
 * A game 1 whose only mode is 11 with the only level 111 comes in with mode "all", goes through
 * pickMode, which sets mode "11" and level "all", and comes back here to get level "111". The
 * detour ends there because the mode is then found.
 */
function pickOnlyChoice(games: Games, filters: SkillFilters): SkillFilters {
  const { game, mode, level } = chosenSkill(games, filters)
  // This tests the record, not the text, so a mode of "all" counts as not chosen yet.
  if (game && !mode) {
    const [only, another] = game.list
    if (only && !another) return pickMode(games, filters, String(only.mode_id))
  }
  if (mode && !level) {
    const [only, another] = mode.list
    if (only && !another) return { ...filters, level: String(only.level_id) }
  }
  return filters
}

export interface SkillEntry {
  service: TalentService
  modeName: string
  skillLevel: string
}

/** The games with their services that pass; a game without any is left out. */
export function filterSkills(games: Games, filters: SkillFilters) {
  // Empty passes like "all", because the level stays empty as long as no single mode is chosen.
  const passes = (filter: string, id: number) => !filter || filter === all || filter === String(id)
  const entriesOf = ({ name, list }: TalentSkillMode): SkillEntry[] =>
    list
      .filter(({ level_id }) => passes(filters.level, level_id))
      .flatMap(({ skill_level, services }) =>
        services.map((service) => ({ service, modeName: name, skillLevel: skill_level })),
      )
  return games
    .filter(({ game_id }) => passes(filters.game, game_id))
    .map((game) => ({
      game,
      entries: game.list.filter(({ mode_id }) => passes(filters.mode, mode_id)).flatMap(entriesOf),
    }))
    .filter(({ entries }) => entries.length > 0)
}

/** The three selects, each of which waits for the one before it. */
export function skillSelects(games: Games, filters: SkillFilters) {
  const { game, mode } = chosenSkill(games, filters)
  const withAll = (label: string, options: { value: string; label: string }[] = []) => [
    { value: all, label },
    ...options,
  ]
  const noGame = '请先选择游戏'
  return [
    {
      key: 'game',
      label: '游戏',
      placeholder: '游戏',
      disabled: false,
      options: withAll(
        '全部游戏',
        games.map(({ game_id, game_name }) => ({ value: String(game_id), label: game_name })),
      ),
    },
    {
      key: 'mode',
      label: '模式',
      placeholder: game ? '全部模式' : noGame,
      disabled: !game,
      options: withAll(
        '全部模式',
        game?.list.map(({ mode_id, name }) => ({ value: String(mode_id), label: name })),
      ),
    },
    {
      key: 'level',
      label: '等级',
      placeholder: mode ? '全部等级' : game ? '请先选择模式' : noGame,
      disabled: !mode,
      options: withAll(
        '全部等级',
        mode?.list.map(({ level_id, skill_level }) => ({
          value: String(level_id),
          label: skill_level || '未命名等级',
        })),
      ),
    },
  ] as const
}
