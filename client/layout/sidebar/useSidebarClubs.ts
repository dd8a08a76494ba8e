import { computed, ref, watch } from 'vue'
import type { ClubInfo, ClubList } from '@/client/core/api/club'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { createLogger } from '@/client/core/log/logger'
import { useClubStore } from '@/client/core/stores/club'
import { getFollowedClubs, getRecommendedClubs } from './sidebarApi'

const logger = createLogger('MainSidebar')

/** The recommended clubs, then those that the user follows, each club once. */
export function useSidebarClubs() {
  const recommended = useClubList(() => getRecommendedClubs({ silent: true }), '推荐俱乐部加载失败')
  const followed = useClubList(() => getFollowedClubs({}, { silent: true }), '关注俱乐部加载失败')
  const lists = [recommended, followed]

  const clubs = computed(() => {
    const all = lists.flatMap(({ list }) => list.value)
    return all.filter(({ id }, place) => all.findIndex((club) => club.id === id) === place)
  })
  const state = computed(() => {
    if (clubs.value.length) return 'ready'
    const states = lists.map((list) => list.state.value)
    return (['loading', 'failed'] as const).find((one) => states.includes(one)) ?? 'empty'
  })

  const load = () => Promise.all(lists.map((list) => list.load()))
  void load()
  watch(() => useClubStore().followVersion, followed.load)
  onFailedChange(['/club/follow'], followed.load)

  return { clubs, state, load }
}

/** What was loaded last stays when a later load fails. */
function useClubList(ask: () => Promise<ClubList>, failureText: string) {
  const list = ref<ClubInfo[]>([])
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const latest = latestOnly()

  async function load(): Promise<void> {
    state.value = 'loading'
    try {
      const answer = await latest(ask(), load)
      if (!answer) return
      list.value = answer.list.filter(({ id }) => id > 0)
      state.value = 'ready'
    } catch (failure) {
      logger.warn(failureText, { error: getRequestErrorMessage(failure) })
      state.value = 'failed'
    }
  }

  return { list, state, load }
}
