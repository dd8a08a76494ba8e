/*
 * Turns the boards and their score functions into answers for clients. A ranking is computed
 * afresh for each request: users are filtered, scored, sorted and numbered, and the first 30 are
 * listed. The viewer's own place is looked up before that cut, and the rank mode decides how much
 * of a person is shown.
 */
import { type Input, Refusal } from '../api/call'
import { vipStep } from '../people/levels'
import type { User } from '../people/records'
import { accountOf } from '../people/rules'
import type { World } from '../world'
import { boards } from './boards'

/**
 * Takes out the score function and the texts meant for the server; `by` lives on within the
 * descriptions.
 */
export const configOf = (scope: keyof typeof boards) =>
  boards[scope].map(({ score, unit, by, ...board }) => ({
    ...board,
    description: {
      day: `按当日${by}排名，每日零点结算`,
      week: `按本周${by}排名，每周一零点结算`,
    },
  }))

/** A week's part of all that a user has ever done, or a day's. */
const partOf = (total: number, uid: number, period: string) =>
  Math.round((total / (period === 'week' ? 12 : 80)) * (1 + ((uid * 7) % 5) / 10))

/** Who leads a board, and where the viewer stands. */
export function rankingOf(
  world: World,
  scope: keyof typeof boards,
  input: Input,
  { viewer, takesPart }: { viewer: User; takesPart: (user: User) => boolean },
) {
  const [name, period] = [input.text('board'), input.text('period_type')]
  const board = boards[scope].find((one) => one.board === name)
  // Only the asked scope is searched, so `charm` is refused for a club.
  if (!board) throw new Refusal('榜单不存在')
  const game_id = input.number('game_id')

  // For user 10023 a total of 1200 gives a week's score of 1200 / 12 * 1.1 = 110. Scores that
  // round to 0 drop out before places are given. Equal scores keep the order of `world.users` and
  // still get different places.
  const ranked = [...world.users.values()]
    .filter((user) => accountOf(world, user.uid).counted_rank_mode !== 2 && takesPart(user))
    .map((user) => ({
      user,
      score: partOf(board.score(world, user, game_id), user.uid, period),
    }))
    .filter(({ score }) => score > 0)
    .sort((one, other) => other.score - one.score)
    .map((row, place, rows) => ({
      ...row,
      rank_no: place + 1,
      score_display: `${row.score} ${board.unit}`,
      diff_display: place ? String((rows[place - 1]?.score ?? 0) - row.score) : '',
    }))
  // Compares the objects themselves, so the viewer must be the very record held in `world.users`.
  const own = ranked.find(({ user }) => user === viewer)

  return {
    ...{ scope, board: name, period_type: period, period_key: '' },
    club_id: input.number('club_id'),
    game_id,
    list: ranked.slice(0, 30).map(({ user, ...row }) => ({ ...row, ...personOf(world, user) })),
    myrank: {
      ...personOf(world, viewer),
      uid: viewer.uid,
      rank_no: own?.rank_no ?? 0,
      rank_display: own ? String(own.rank_no) : '',
      score: own?.score ?? 0,
      score_display: own?.score_display ?? `0 ${board.unit}`,
    },
  }
}

function personOf(world: World, { uid, nickname, avatar, rank_title, vip_id, club_id }: User) {
  // Mode 1 gives away nothing but the flag, though the row keeps its place and score. Mode 2 gets
  // past here only for the viewer's own entry, since the list leaves it out.
  if (accountOf(world, uid).counted_rank_mode === 1) return { is_anonymous: 1 }
  const club = world.clubs.get(club_id)
  return {
    ...{ uid, nickname, avatar, is_anonymous: 0 },
    title_icon: rank_title?.icon ?? (vip_id ? vipStep(world.origin, vip_id).icon : ''),
    is_talent: world.talents.has(uid) ? 1 : 0,
    ...(club && { club_id, club_name: club.name }),
  }
}
