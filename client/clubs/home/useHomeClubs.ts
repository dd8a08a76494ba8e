import { useDebounceFn, useEventListener, useResizeObserver } from '@vueuse/core'
import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { type ClubInfo, type ClubList, getClubList } from '@/client/core/api/club'
import { numberOf } from '@/client/core/api/readers'
import { latestOnly } from '@/client/core/http/latestOnly'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { useClubStore } from '@/client/core/stores/club'
import { setClubFollow } from '../clubApi'
import { fillArea, isNearEnd } from '../shared/endlessScroll'

const pageSize = 24
const nearEndPx = 120
const mostFillRounds = 20
const quiet = { silent: true, skipErrorToast: true, skipApiFailureLog: true }

const logger = createLogger('Home')
const failureTexts = { page: '首页俱乐部列表加载失败', refresh: '首页俱乐部列表刷新失败' }

/** All clubs, or those of one game, in a list that grows as its end comes near. */
export function useHomeClubs(area: Readonly<Ref<HTMLElement | null>>) {
  const clubs = shallowRef<ClubInfo[]>([])
  /** The chosen game; 0 for all. */
  const categoryId = ref(0)
  const noMore = ref(false)
  /** What the list waits for, from the start. Until it has come no further page may be asked for. */
  const awaited = ref<'page' | 'refresh' | undefined>('page')
  /** Until the server has answered, also when another game has been chosen meanwhile. */
  const refreshing = ref(false)
  const latest = latestOnly()
  let nextPage = 1

  /** Answers false when it did nothing, or nothing that still counts. */
  async function loadPage(): Promise<boolean> {
    return !awaited.value && !noMore.value && load('page')
  }

  async function refresh(): Promise<void> {
    if (refreshing.value || awaited.value) return
    refreshing.value = true
    await load('refresh')
    refreshing.value = false
  }

  async function load(kind: 'page' | 'refresh'): Promise<boolean> {
    awaited.value = kind
    const page = kind === 'page' ? nextPage : 1
    const query = { page, size: pageSize, category_id: categoryId.value || undefined }
    try {
      const again = kind === 'page' ? loadPage : refresh
      const answer = await latest(getClubList(query, quiet), again)
      // What was asked for since is still awaited.
      if (!answer) return false
      awaited.value = undefined
      take(kind, answer)
      nextPage = page + 1
      void fill()
      return true
    } catch (failure) {
      awaited.value = undefined
      failureWarner(logger)(failureTexts[kind])(failure)
      return false
    }
  }

  function take(kind: 'page' | 'refresh', answer: ClubList): void {
    const received = answer.list
    clubs.value = kind === 'page' ? [...clubs.value, ...received] : received
    const total = answer.total ?? 0
    // A page that comes short ends the list by itself; after a refresh the total counts first.
    const isShort = received.length < pageSize
    const isCounted = total > 0 && (kind === 'refresh' || !isShort)
    noMore.value = isCounted ? clubs.value.length >= total : isShort
  }

  const fill = () => fillArea(area, mostFillRounds, loadPage)

  function reset(): void {
    clubs.value = []
    noMore.value = false
    awaited.value = undefined
    nextPage = 1
    void loadPage()
  }
  watch(categoryId, reset)

  useEventListener(
    area,
    'scroll',
    () => {
      if (area.value && isNearEnd(area.value, nearEndPx)) void loadPage()
    },
    { passive: true },
  )

  // A larger window, and a page that is shown again: put aside, it had no size.
  useResizeObserver(area, useDebounceFn(fill, 100))

  const loading = computed(() => awaited.value === 'page')
  return { clubs, categoryId, loading, refreshing, noMore, reset, refresh }
}

/** The hearts of the cards; one club at a time waits for the server. */
export function useClubFollow(clubs: Ref<ClubInfo[]>) {
  const store = useClubStore()
  const pendingClubId = ref<number>()

  async function toggleFollow({ id: clubId, is_follow }: ClubInfo): Promise<void> {
    if (pendingClubId.value === clubId) return
    pendingClubId.value = clubId
    const followed = is_follow !== 1
    try {
      await setClubFollow(clubId, followed)
      store.notifyFollowChanged({ clubId, followed })
    } catch (failure) {
      logger.warn('俱乐部关注状态更新失败', { clubId, error: String(failure) })
    }
    if (pendingClubId.value === clubId) pendingClubId.value = undefined
  }

  // Also when a club was followed on its own page.
  watch(
    () => store.lastChange,
    (change) => {
      clubs.value = clubs.value.map((club) => {
        const followed = club.is_follow === 1
        if (club.id !== change?.clubId || followed === change.followed) return club
        const follow_count = Math.max(0, numberOf(club.follow_count) + (followed ? -1 : 1))
        return { ...club, is_follow: followed ? 0 : 1, follow_count }
      })
    },
    { flush: 'sync' },
  )

  return { pendingClubId, toggleFollow }
}
