import { useEventListener } from '@vueuse/core'
import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { type ClubInfo, type ClubList, getClubList } from '@/client/core/api/club'
import { rowsIn } from '@/client/core/api/lists'
import { numberOf } from '@/client/core/api/readers'
import { latestOnly } from '@/client/core/http/latestOnly'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { useClubStore } from '@/client/core/stores/club'
import { toggleClubFollow } from '../clubApi'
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
      const answer = await latest(getClubList(query, quiet).then((answer) => answer ?? {}))
      if (!answer) return false
      take(kind, answer)
      nextPage = page + 1
      void fill()
    } catch (failure) {
      failureWarner(logger)(failureTexts[kind])(failure)
    }
    awaited.value = undefined
    return true
  }

  function take(kind: 'page' | 'refresh', answer: ClubList): void {
    const received = rowsIn<ClubInfo>(answer)
    clubs.value = kind === 'page' ? [...clubs.value, ...received] : received
    const total = Number(answer.total) || 0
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

  const loading = computed(() => awaited.value === 'page')
  return { clubs, categoryId, loading, refreshing, noMore, reset, refresh, fill }
}

/** The hearts of the cards; one club at a time waits for the server. */
export function useClubFollow(clubs: Ref<ClubInfo[]>) {
  const pendingClubId = ref<number>()

  async function toggleFollow({ id: clubId, is_follow: current }: ClubInfo): Promise<void> {
    if (pendingClubId.value === clubId) return
    pendingClubId.value = clubId
    const is_follow = current === 1 ? 0 : 1
    try {
      await toggleClubFollow(clubId)
      clubs.value = clubs.value.map((club) => {
        if (club.id !== clubId) return club
        const count = numberOf(club.follow_count) + (is_follow ? 1 : -1)
        return { ...club, is_follow, follow_count: Math.max(0, count) }
      })
      useClubStore().notifyFollowChanged()
    } catch (failure) {
      logger.warn('俱乐部关注状态更新失败', { clubId, error: String(failure) })
    }
    if (pendingClubId.value === clubId) pendingClubId.value = undefined
  }

  return { pendingClubId, toggleFollow }
}
