import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { tellFailure } from '@/client/core/http/attempt'
import { latestOnly } from '@/client/core/http/latestOnly'
import { showToast } from '@/client/core/http/toast'
import { type ClubNoticeItem, getClubNotice, getClubNotices } from '../clubApi'

const pageSize = 10
const quiet = { silent: true, skipErrorToast: true }

/** A club's notices, newest page first; a search counts from the moment it is sent. */
export function useClubNotices(clubId: Ref<number>) {
  const received = shallowRef<ClubNoticeItem[]>([])
  /** A notice published meanwhile moves others on to the next page, where they come again. */
  const notices = computed(() => [
    ...new Map(received.value.map((notice) => [notice.id, notice])).values(),
  ])
  const total = ref(0)
  const search = ref('')
  const loading = ref(false)
  const loadingMore = ref(false)
  const failed = ref(false)
  const latest = latestOnly()
  let nextPage = 1
  let keywords = ''

  /** What is shown stays until the answer is there, unless other words are looked for. */
  async function load(): Promise<void> {
    const wanted = search.value.trim()
    if (wanted !== keywords) clear()
    keywords = wanted
    await loadPage(loading, 1)
  }

  function clear(): void {
    received.value = []
    total.value = 0
    nextPage = 1
  }

  async function loadPage(running: Ref<boolean>, page = nextPage): Promise<void> {
    const query = { club_id: clubId.value, page, size: pageSize }
    const searched = keywords ? { ...query, keywords } : query
    loading.value = false
    loadingMore.value = false
    failed.value = false
    if (!clubId.value) return latest.drop()
    running.value = true
    try {
      const answer = await latest(getClubNotices(searched, quiet))
      if (!answer) return
      received.value = page === 1 ? answer.list : [...received.value, ...answer.list]
      total.value = answer.total
      nextPage = answer.list.length ? page + 1 : page
    } catch (failure) {
      failed.value = !received.value.length
      if (!failed.value) tellFailure(failure, '公告加载失败')
    }
    running.value = false
  }

  watch(
    clubId,
    () => {
      clear()
      void load()
    },
    { immediate: true },
  )

  return {
    notices,
    search,
    loading,
    loadingMore,
    failed,
    hasMore: computed(() => received.value.length < total.value),
    load,
    loadMore: () => loadPage(loadingMore),
  }
}

/** The one notice that is read. */
export function useNoticeDetail(clubId: Ref<number>) {
  const open = ref(false)
  const loading = ref(false)
  const notice = shallowRef<ClubNoticeItem>()
  const latest = latestOnly()

  async function read(listed: ClubNoticeItem): Promise<void> {
    if (!clubId.value) return
    open.value = true
    loading.value = true
    notice.value = undefined
    const request = getClubNotice({ club_id: clubId.value, id: listed.id }, quiet)
    try {
      const reading = request.then((detail) => ({ ...listed, ...detail }))
      const whole = await latest(reading, () => open.value && read(listed))
      if (!whole) return
      notice.value = whole
    } catch (failure) {
      tellFailure(failure, '公告详情加载失败')
      notice.value = listed
    }
    loading.value = false
  }

  return { open, loading, notice, read }
}

export async function openNoticeLink(link: string): Promise<void> {
  const failed = '打开公告链接失败'
  try {
    const opened = await getAppBridge()?.app.openExternal(link.trim())
    if (!opened) showToast(failed, 'error')
  } catch (failure) {
    tellFailure(failure, failed)
  }
}
