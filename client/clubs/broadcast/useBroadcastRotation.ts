import { useIntervalFn } from '@vueuse/core'
import { computed, ref, shallowRef } from 'vue'
import { isRefusedByServer } from '@/client/core/http/apiError'
import { latestOnly } from '@/client/core/http/latestOnly'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { getHomeFeed, type HomeFeedItem } from './homeFeed'

const stepMs = 3000
const quiet = { silent: true, skipErrorToast: true }
const logger = createLogger('BroadcastCarousel')
const warnOfFailure = failureWarner(logger)('广播头条加载失败')

/** The latest broadcasts one after the other; after the last one it asks for news. */
export function useBroadcastRotation() {
  const entries = shallowRef<HomeFeedItem[]>([])
  const index = ref(0)
  /** Known once the server has answered. */
  const isEmpty = ref(false)
  const latest = latestOnly()
  const clock = useIntervalFn(step, stepMs, { immediate: false })
  let asking = false

  function step(): void {
    if (index.value < entries.value.length - 1) index.value += 1
    else void refresh()
  }

  async function refresh(): Promise<void> {
    if (asking) return
    asking = true
    let news: HomeFeedItem[] | undefined = []
    try {
      const answer = await latest(getHomeFeed({ size: 10 }, quiet), start)
      news = answer?.list
      if (news?.length === 0) logger.warn('广播头条列表为空')
    } catch (failure) {
      warnOfFailure(failure)
      // With nothing to roll it would ask at every step, while the server has trouble enough.
      if (!entries.value.length && !isRefusedByServer(failure)) clock.pause()
    }
    asking = false
    if (!news) return
    // Without news the same ones roll again.
    if (news.length) entries.value = news
    index.value = 0
    isEmpty.value = !entries.value.length
  }

  function start(): void {
    clock.resume()
    void refresh()
  }

  function stop(): void {
    clock.pause()
    latest.drop()
  }

  const currentEntry = computed(() => entries.value[index.value])
  return { entries, currentEntry, isEmpty, start, stop, refresh }
}
