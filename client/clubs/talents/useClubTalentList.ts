import { useEventListener } from '@vueuse/core'
import { type Ref, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { fillArea, isNearEnd } from '../shared/endlessScroll'
import { onReturn } from '../shared/onReturn'
import { getTalentList, type TalentListItem, type TalentQuery } from './talentApi'
import type { TalentChoice } from './talentFilterQuery'

const pageSize = 24
const nearEndPx = 100
const mostFillRounds = 50
const quiet = { silent: true, skipErrorToast: true }

/**
 * The chosen talents of a club, in a list that grows as its end comes near. The first page is asked
 * for at once, further ones when there is an area that shows it.
 */
export function useClubTalentList(
  area: Readonly<Ref<HTMLElement | null>>,
  clubId: Ref<number>,
  choice: Ref<TalentChoice>,
) {
  const talents = shallowRef<TalentListItem[]>([])
  const loading = ref(false)
  const noMore = ref(false)
  const latest = latestOnly()
  let nextPage = 1

  function query(): TalentQuery {
    const { categoryId, filters } = choice.value
    return {
      club_id: clubId.value,
      category_id: categoryId,
      gender: filters.gender,
      status: filters.status,
      price_sort: filters.priceSort,
      good_rate_sort: filters.goodRateSort,
      keywords: filters.keywords?.trim() || undefined,
      game_category_ids: filters.gameCategoryIds?.join(',') || undefined,
    }
  }

  /** Answers whether the page is shown now. */
  async function load(page: number): Promise<boolean> {
    if (!clubId.value) return false
    loading.value = true
    const request = getTalentList({ ...query(), page, size: pageSize }, quiet)
    const answer = await latest(request.catch(() => null))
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
  onReturn(fill)
  useEventListener(
    area,
    'scroll',
    () => {
      if (area.value && isNearEnd(area.value, nearEndPx)) void loadNext()
    },
    { passive: true },
  )

  return { talents, loading, noMore, refresh }
}
