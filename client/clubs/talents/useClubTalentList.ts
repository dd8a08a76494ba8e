import { useEventListener } from '@vueuse/core'
import { onActivated, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { fillArea, isNearEnd } from '../shared/endlessScroll'
import { useMainPaneScroll } from './mainPaneScroll'
import { getTalentList, type TalentListItem, type TalentQuery } from './talentApi'
import type { TalentFilters } from './talentFilterQuery'

const pageSize = 24
const nearEndPx = 100
const mostFillRounds = 50
export const skeletonPlaceholderCount = 8
const quiet = { silent: true, skipErrorToast: true }

/**
 * The chosen talents of a club, in a list that grows as its end comes near. The first page is asked
 * for at once, further ones when there is an area that shows it.
 */
export function useClubTalentList(
  clubId: () => number,
  categoryId: () => number | undefined,
  filters: () => TalentFilters,
) {
  const area = useMainPaneScroll()
  const talents = shallowRef<TalentListItem[]>([])
  const loading = ref(false)
  const noMore = ref(false)
  const latest = latestOnly()
  let nextPage = 1

  function query(): TalentQuery {
    const { gender, status, priceSort, goodRateSort, keywords, gameCategoryIds } = filters()
    return {
      club_id: clubId(),
      category_id: categoryId(),
      gender,
      status,
      price_sort: priceSort,
      good_rate_sort: goodRateSort,
      keywords: keywords?.trim() || undefined,
      game_category_ids: gameCategoryIds?.join(',') || undefined,
    }
  }

  /** Answers whether the page is shown now. */
  async function load(page: number): Promise<boolean> {
    if (!clubId()) return false
    loading.value = true
    const request = getTalentList({ ...query(), page, size: pageSize }, quiet)
    const again = page < nextPage ? refresh : loadNext
    const answer = await latest(request, again).catch(() => null)
    if (answer === undefined) return false
    loading.value = false
    // Failed: the next scroll near the end asks for the same page.
    if (!answer) return false

    talents.value = page === 1 ? answer.list : [...talents.value, ...answer.list]
    nextPage = page + 1
    // The number of rows doesn't tell: those that can't be read have been dropped.
    noMore.value = !answer.list.length || page * pageSize >= answer.total
    return true
  }

  async function loadNext(): Promise<boolean> {
    if (loading.value || noMore.value || !(await load(nextPage))) return false
    fill()
    return true
  }

  /** For every change of what the area shows. */
  function fill(): void {
    // A page under way will start it again.
    if (!loading.value) void fillArea(area, mostFillRounds, loadNext)
  }

  function reload(): void {
    talents.value = []
    nextPage = 1
    noMore.value = false
    // Whatever is still under way no longer counts.
    loading.value = false
    void loadNext()
  }

  /** Fetches the first page anew, and keeps what is shown until then. */
  async function refresh(): Promise<void> {
    if (!loading.value) await load(1)
  }

  watch(() => JSON.stringify(query()), reload, { immediate: true })
  watch(area, fill)
  onActivated(fill)
  useEventListener(
    area,
    'scroll',
    () => {
      if (area.value && isNearEnd(area.value, nearEndPx)) void loadNext()
    },
    { passive: true },
  )

  return { talents, loading, noMore, skeletonPlaceholderCount, reload, refresh, fill }
}
