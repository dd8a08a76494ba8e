import {
  numberOf,
  numbersOf,
  presentTextsOf,
  type RawRecord,
  readObject,
  readPositiveInteger,
  readText,
  rowsOf,
  textsOf,
} from '@/client/core/api/readers'

export type RankScope = 'platform' | 'club'
export type RankPeriod = 'day' | 'week'

const isPeriod = (value: unknown): value is RankPeriod => value === 'day' || value === 'week'

export interface RankBoardConfig {
  board: string
  label: string
  /** The first one is shown first. */
  periods: RankPeriod[]
  supportsGameFilter?: boolean
  hidesScore?: boolean
  emptyHint?: string
  description?: Partial<Record<RankPeriod, string>>
}

function toBoard(entry: RawRecord): RankBoardConfig | undefined {
  const { board, label } = textsOf(entry, 'board', 'label')
  const periods = [...new Set(Array.isArray(entry.periods) ? entry.periods : [])].filter(isPeriod)
  if (!board || !label || !periods.length) return
  return {
    board,
    label,
    periods,
    supportsGameFilter: entry.supports_game_filter === true,
    hidesScore: entry.show_score === false,
    emptyHint: readText(entry.empty_hint),
    description: presentTextsOf(readObject(entry.description) ?? {}, 'day', 'week'),
  }
}

/** Of two boards with the same key the first one counts. */
const toBoards = (entries: unknown) =>
  rowsOf(entries, toBoard).filter(
    ({ board }, place, boards) => boards.findIndex((one) => one.board === board) === place,
  )

export function toRankConfig(answer: unknown) {
  const { ranking_enabled, platform, club } = readObject(answer) ?? {}
  return {
    ranking_enabled: ranking_enabled !== false,
    platform: toBoards(platform),
    club: toBoards(club),
  }
}

const standingOf = (row: RawRecord) => ({
  ...textsOf(row, 'nickname', 'avatar'),
  is_talent: numberOf(row.is_talent) === 1 ? 1 : 0,
  score: numberOf(row.score),
})

export type RankListItem = NonNullable<ReturnType<typeof toRankListItem>>
function toRankListItem(row: RawRecord) {
  const { rank_no, uid } = numbersOf(row, 'rank_no', 'uid')
  const is_anonymous = numberOf(row.is_anonymous) === 1
  if (rank_no <= 0 || (uid <= 0 && !is_anonymous)) return
  const standing = standingOf(row)
  return {
    ...standing,
    rank_no,
    /** Rows without a name stay apart by their rank. */
    uid: uid > 0 ? uid : -rank_no,
    is_anonymous,
    ...textsOf(row, 'title_icon', 'diff_display'),
    score_display: readText(row.score_display) ?? String(standing.score),
    club_id: readPositiveInteger(row.club_id),
    club_name: readText(row.club_name),
  }
}

export type MyRankInfo = NonNullable<ReturnType<typeof toMyRank>>
function toMyRank(value: unknown) {
  const row = readObject(value) ?? {}
  const uid = numberOf(row.uid)
  if (uid <= 0) return
  return {
    ...standingOf(row),
    uid,
    rank_no: readPositiveInteger(row.rank_no),
    ...textsOf(row, 'rank_display', 'score_display'),
  }
}

export function toRankBoardPage(answer: unknown) {
  const page = readObject(answer) ?? {}
  return {
    scope: page.scope === 'club' ? 'club' : 'platform',
    period_type: page.period_type === 'week' ? 'week' : 'day',
    ...textsOf(page, 'board', 'period_key'),
    ...numbersOf(page, 'club_id', 'game_id'),
    list: rowsOf(page.list, toRankListItem),
    myrank: toMyRank(page.myrank),
  }
}
