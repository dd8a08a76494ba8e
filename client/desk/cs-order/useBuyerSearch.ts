import { useTimeoutFn } from '@vueuse/core'
import { type Ref, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { type CsCustomerBrief, mapCsCustomerBrief } from '../dispatch/csBriefs'
import { searchCsBuyers } from './csOrderApi'

const typingPauseMs = 300

/** One digit may be a uid; of names there would be too many. */
const isSearchable = (keyword: string) => /^\d+$/.test(keyword) || keyword.length >= 2

/** Finds customers by what is typed, while the list of them is open. */
export function useBuyerSearch(open: Readonly<Ref<boolean>>, clubId: () => number) {
  const keyword = ref('')
  /** Nothing until there was a search. */
  const found = shallowRef<CsCustomerBrief[]>()
  const searching = ref(false)
  const latest = latestOnly()

  async function search(): Promise<void> {
    const wanted = open.value ? keyword.value.trim() : ''
    searching.value = isSearchable(wanted)
    const query = { club_id: clubId(), keyword: wanted }
    const asking = searching.value ? searchCsBuyers(query, { silent: true }) : Promise.resolve(null)
    const answer = await latest(asking, search).catch(() => [])
    if (answer === undefined) return
    found.value = answer?.map((buyer) => mapCsCustomerBrief(buyer, 0))
    searching.value = false
  }

  const typingPause = useTimeoutFn(search, typingPauseMs, { immediate: false })
  watch(keyword, () => typingPause.start())
  watch(open, (isOpen) => {
    if (isOpen) return
    keyword.value = ''
    void search()
  })

  return { keyword, found, searching }
}
