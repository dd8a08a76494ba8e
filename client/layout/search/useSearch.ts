import { useTimeoutFn } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { ref, watch } from 'vue'
import { type ClubInfo, getClubList } from '@/client/core/api/club'
import { latestOnly } from '@/client/core/http/latestOnly'
import { useGlobalSearch } from '../state/useGlobalSearch'
import type { UserSearchItem } from './searchApi'
import { searchUsersPaged } from './searchApi'

export type SearchTab = 'club' | 'user'

type Found = { tab: 'club'; list: ClubInfo[] } | { tab: 'user'; list: UserSearchItem[] }

const typingPauseMs = 300
const firstPage = { page: 1, size: 20 }

async function ask(tab: SearchTab, keywords: string): Promise<Found> {
  const query = { keywords, ...firstPage }
  if (tab === 'user') return { tab, list: (await searchUsersPaged(query)).list }
  return { tab, list: (await getClubList(query)).list.filter(({ id }) => id > 0) }
}

/** Searches the current tab as the user types; only the answer to the newest search counts. */
export function useSearch() {
  const { searchOpen } = storeToRefs(useGlobalSearch())
  const tab = ref<SearchTab>('club')
  const keyword = ref('')
  const loading = ref(false)
  /** Nothing before a search has succeeded. */
  const found = ref<Found>()
  const latest = latestOnly()
  const typingPause = useTimeoutFn(search, typingPauseMs, { immediate: false })

  watch(keyword, () => {
    typingPause.stop()
    if (!keyword.value.trim()) return clear()
    loading.value = true
    typingPause.start()
  })
  watch(tab, search)
  // What was found stays readable while the dialog fades out.
  watch(searchOpen, (open) => {
    if (open) keyword.value = ''
    else typingPause.stop()
  })

  function clear(): void {
    latest.drop()
    found.value = undefined
    loading.value = false
  }

  async function search(): Promise<void> {
    const keywords = keyword.value.trim()
    if (!keywords) return clear()
    found.value = undefined
    loading.value = true
    try {
      const asking = ask(tab.value, keywords)
      const answer = await latest(asking, () => searchOpen.value && search())
      if (!answer) return
      found.value = answer
    } catch {
      // The HTTP client has told the user.
    }
    loading.value = false
  }

  return { tab, keyword, loading, found }
}
