import { expect, test } from 'vitest'
import { toRankBoardPage, toRankConfig } from './records'

test('rows without a rank or a person are left out, and those without a name stay apart', () => {
  const { list } = toRankBoardPage({
    list: [
      { rank_no: 1, uid: 7, score: '12', club_id: 0, club_name: ' ' },
      { rank_no: 0, uid: 8 },
      { rank_no: 2, uid: 0 },
      { rank_no: 4, is_anonymous: 1 },
      { rank_no: 5, is_anonymous: 1, score_display: '9 单' },
    ],
  })
  expect(list.map(({ uid }) => uid)).toEqual([7, -4, -5])
  expect(list[0]).toMatchObject({ score_display: '12', club_id: undefined, club_name: undefined })
  expect(list[2]?.score_display).toBe('9 单')
})

test('a board needs a key, a name and a period, and its key only once', () => {
  const { platform, club, ranking_enabled } = toRankConfig({
    ranking_enabled: 0,
    platform: [
      { board: 'flow', label: '流水榜', periods: ['month'] },
      { board: ' flow ', label: '流水', periods: ['week', 'day', 'week'], show_score: false },
      { board: 'flow', label: '又一个', periods: ['day'] },
      { board: 'good', label: ' ', periods: ['day'] },
    ],
  })
  expect(platform).toMatchObject([
    { board: 'flow', label: '流水', periods: ['week', 'day'], hidesScore: true },
  ])
  expect(platform).toHaveLength(1)
  expect(club).toEqual([])
  expect(ranking_enabled).toBe(true)
})
