import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { useRoute } from 'vue-router'
import { getGameCategories } from '@/client/core/api/games'
import { getClubRank, getPlatformRank, getRankConfig } from './rankApi'
import { toRankBoardPage, toRankConfig } from './records'
import { useRankBoard } from './useRankBoard'

vi.mock('vue-router')
vi.mock('@/client/core/api/games')
vi.mock('./rankApi')

const page = toRankBoardPage({ list: [{ rank_no: 1, uid: 7 }], myrank: { uid: 5, rank_no: 3 } })

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(getGameCategories).mockResolvedValue([])
  vi.mocked(getRankConfig).mockResolvedValue(toRankConfig({}))
  vi.mocked(getPlatformRank).mockResolvedValue(page)
  vi.mocked(getClubRank).mockResolvedValue(page)
})

async function open(query = {}, props: { clubId?: number } = {}) {
  vi.mocked(useRoute).mockReturnValue({ query } as ReturnType<typeof useRoute>)
  const ranks = useRankBoard(props)
  await flushPromises()
  return ranks
}
const asked = () => vi.mocked(getPlatformRank).mock.lastCall?.[0]

test.each([
  [{}, 'tycoon', 'day'],
  [{ board: 'accept', period_type: 'day' }, 'accept', 'week'],
  [{ board: 'flow', period_type: 'week' }, 'flow', 'week'],
  [{ board: 'popular' }, 'tycoon', 'day'],
])('the address %o opens the board %s of the %s', async (query, board, period_type) => {
  await open(query)
  expect(getPlatformRank).toHaveBeenCalledTimes(1)
  expect(asked()).toMatchObject({ board, period_type })
})

test('a game counts for boards that know games, and what is chosen already loads nothing', async () => {
  const { chooseBoard, choosePeriod, chooseGame } = await open({ board: 'flow' })
  chooseGame(3)
  expect(asked()).toEqual({ board: 'flow', period_type: 'day', game_id: 3 })
  choosePeriod('week')
  expect(asked()).toEqual({ board: 'flow', period_type: 'week', game_id: 3 })
  chooseBoard('tycoon')
  expect(asked()).toEqual({ board: 'tycoon', period_type: 'day', game_id: 0 })

  vi.mocked(getPlatformRank).mockClear()
  chooseBoard('tycoon')
  choosePeriod('day')
  chooseGame(0)
  expect(getPlatformRank).not.toHaveBeenCalled()
})

test('what a board hides stays hidden until the next board’s rows are there', async () => {
  const { rows, showsScore, chooseBoard } = await open({ board: 'tycoon' })
  chooseBoard('charm')
  expect([rows.value.length, showsScore.value]).toEqual([1, false])
  await flushPromises()
  expect(showsScore.value).toBe(true)
})

test('the server’s boards take the place of those built in, but not of the user’s choice', async () => {
  let answer!: (config: ReturnType<typeof toRankConfig>) => void
  vi.mocked(getRankConfig).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const { board, chooseBoard } = await open({ board: 'accept' })
  chooseBoard('charm')
  const boards = ['new', 'charm', 'accept'].map((board) => ({ board, label: board }))
  answer(toRankConfig({ platform: boards.map((one) => ({ ...one, periods: ['week'] })) }))
  await flushPromises()
  expect(board.value.board).toBe('charm')
  expect(asked()).toMatchObject({ board: 'charm', period_type: 'week' })
})

test('a late answer for the club before doesn’t fill the page of no club', async () => {
  let answer!: (late: typeof page) => void
  const props = reactive({ clubId: 5 })
  vi.mocked(getClubRank).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const { rows, myRank, error, loading } = await open({}, props)
  props.clubId = 0
  await flushPromises()
  answer(page)
  await flushPromises()
  expect(getClubRank).toHaveBeenCalledTimes(1)
  expect([rows.value, myRank.value, loading.value]).toEqual([[], undefined, false])
  expect(error.value).toBe('缺少俱乐部信息')
})

test('rows that can’t be refreshed stay, those of another board don’t', async () => {
  const { rows, error, load, choosePeriod } = await open()
  vi.mocked(getPlatformRank).mockRejectedValue(new Error('断网'))
  await load()
  expect([rows.value.length, error.value]).toEqual([1, ''])
  choosePeriod('week')
  await flushPromises()
  expect([rows.value.length, error.value]).toEqual([0, '断网'])
})

test('boards under repair are asked for again by hand', async () => {
  vi.mocked(getRankConfig).mockResolvedValueOnce(toRankConfig({ ranking_enabled: false }))
  const ranks = await open()
  expect(ranks.boards.enabled).toBe(false)
  expect(getPlatformRank).not.toHaveBeenCalled()
  await ranks.open()
  expect(ranks.boards.enabled).toBe(true)
  expect(ranks.rows.value).toHaveLength(1)
})
