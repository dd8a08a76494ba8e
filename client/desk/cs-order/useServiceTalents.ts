import { useTimeoutFn } from '@vueuse/core'
import { type Ref, ref, watch } from 'vue'
import type { ScrollTarget } from '@/client/core/scroll/scrollViewport'
import { useScrollPagination } from '@/client/core/scroll/useScrollPagination'
import { getServiceTalents, type ServiceTalent } from './csOrderApi'

const typingPauseMs = 300

interface Options {
  /** 0: none is chosen yet. */
  serviceId: () => number
  scrollAreaRef: Readonly<Ref<ScrollTarget>>
}

/** Who offers a service: a searchable list that grows as it is scrolled. */
export function useServiceTalents({ serviceId, scrollAreaRef }: Options) {
  const keyword = ref('')
  /** What the list was found by; the field may say something new already. */
  const searched = ref('')
  const { items, loading, noMore, failed, loadPage, reset } = useScrollPagination<ServiceTalent>({
    scrollAreaRef,
    pageSize: 20,
    rowKey: ({ uid }) => uid,
    async fetchPage(page, size) {
      if (!serviceId()) return []
      const query = { page, size, keywords: searched.value }
      return (await getServiceTalents(serviceId(), query, { silent: true })).list
    },
  })

  function search(): void {
    const wanted = keyword.value.trim()
    if (wanted === searched.value) return
    searched.value = wanted
    void reset()
  }
  const typingPause = useTimeoutFn(search, typingPauseMs, { immediate: false })
  watch(keyword, () => typingPause.start())

  watch(
    serviceId,
    () => {
      keyword.value = ''
      searched.value = ''
      void reset()
    },
    { immediate: true },
  )

  return { keyword, searched, talents: items, loading, noMore, failed, loadPage }
}
