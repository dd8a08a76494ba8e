import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { type GameCategory, getGameCategories } from '@/client/core/api/games'
import { readText } from '@/client/core/api/readers'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { useRankBoards } from './boards'
import { getClubRank, getPlatformRank } from './rankApi'
import type { MyRankInfo, RankBoardConfig, RankListItem, RankPeriod, RankScope } from './records'

const periodOf = ({ periods }: RankBoardConfig, wanted?: RankPeriod): RankPeriod =>
  periods.find((period) => period === wanted) ?? periods[0] ?? 'day'

/** One board at a time of the platform or of a club; the page's address may name the first. */
export function useRankBoard(props: { clubId?: number }) {
  const { query } = useRoute()
  const boards = useRankBoards()
  const scope = computed((): RankScope => (props.clubId === undefined ? 'platform' : 'club'))
  /** Counts until the user chooses: the server may know a board that isn't built in. */
  let asked = scope.value === 'platform' ? readText(query.board) : undefined

  const board = shallowRef(boards.boardOf(scope.value, asked))
  const period = ref(periodOf(board.value, query.period_type === 'week' ? 'week' : 'day'))
  /** 0: all games. */
  const gameId = ref(0)
  const games = shallowRef<GameCategory[]>([])
  const filtersGames = computed(
    () => scope.value === 'platform' && board.value.supportsGameFilter === true,
  )

  const choice = computed(() =>
    [props.clubId, board.value.board, period.value, gameId.value].join(),
  )
  /** Whose rows are shown. */
  let shownChoice: string | undefined

  const rows = shallowRef<RankListItem[]>([])
  const myRank = shallowRef<MyRankInfo>()
  /** Goes with the rows: until those of a newly chosen board come, the former ones stay. */
  const showsScore = ref(false)
  const loading = ref(false)
  const error = ref('')
  const latestConfig = latestOnly()
  const latestPage = latestOnly()
  const latestGames = latestOnly()

  async function readPage() {
    const wanted = { board: board.value.board, period_type: period.value }
    // Where no rows are shown, the failure stands in their place.
    const options = { skipErrorToast: choice.value !== shownChoice }
    if (scope.value === 'platform') {
      const game_id = filtersGames.value ? gameId.value : 0
      return getPlatformRank({ ...wanted, game_id }, options)
    }
    if (!props.clubId) throw new Error('缺少俱乐部信息')
    return getClubRank({ ...wanted, club_id: props.clubId }, options)
  }

  async function load(): Promise<void> {
    const chosen = choice.value
    loading.value = true
    error.value = ''
    try {
      const page = await latestPage(readPage())
      if (!page) return
      rows.value = page.list
      myRank.value = page.myrank
      showsScore.value = !board.value.hidesScore
      shownChoice = chosen
    } catch (failure) {
      // Rows that couldn't be refreshed stay; the request has told why.
      if (chosen !== shownChoice) {
        shownChoice = undefined
        rows.value = []
        myRank.value = undefined
        error.value = getRequestErrorMessage(failure, '榜单加载失败')
      }
    }
    loading.value = false
  }

  /** Asks which boards there are first; without an answer those known stay. */
  async function open(): Promise<void> {
    loading.value = true
    if (scope.value === 'platform' && !games.value.length) void loadGames()
    const asking = boards.refresh(scope.value).then(() => true)
    if (!(await latestConfig(asking, open).catch(() => true))) return
    if (!boards.enabled) {
      loading.value = false
      return
    }
    const { board: former } = board.value
    board.value = boards.boardOf(scope.value, asked, former)
    period.value = periodOf(board.value, period.value)
    if (board.value.board !== former) gameId.value = 0
    await load()
  }

  function show(chosen?: string): void {
    asked = undefined
    board.value = boards.boardOf(scope.value, chosen)
    period.value = periodOf(board.value)
    gameId.value = 0
    void load()
  }

  function chooseBoard(chosen: string): void {
    if (chosen !== board.value.board) show(chosen)
  }

  function choosePeriod(chosen: RankPeriod): void {
    if (chosen === period.value) return
    period.value = chosen
    void load()
  }

  function chooseGame(chosen: number): void {
    if (chosen === gameId.value) return
    gameId.value = chosen
    void load()
  }

  async function loadGames(): Promise<void> {
    const request = getGameCategories({}, { silent: true })
    const known = await latestGames(request, loadGames).catch(() => undefined)
    if (known) games.value = known.filter(({ id, name }) => id > 0 && name)
  }

  watch(
    () => props.clubId,
    () => show(),
  )
  void open()

  return {
    scope,
    boards,
    board,
    period,
    gameId,
    games,
    filtersGames,
    choice,
    rows,
    myRank,
    showsScore,
    loading,
    error,
    load,
    open,
    chooseBoard,
    choosePeriod,
    chooseGame,
  }
}
