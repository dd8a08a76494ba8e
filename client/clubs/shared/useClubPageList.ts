import { type Ref, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { showToast } from '@/client/core/http/toast'

/**
 * What a page of a club lists, from the start and for each other club. What is shown stays until the
 * answer is there, and also when there is none.
 */
export function useClubPageList<Listed extends object>(
  clubId: Ref<number>,
  none: Listed,
  read: () => Promise<Listed>,
) {
  const listed = shallowRef(none)
  const loading = ref(false)
  const failed = ref(false)
  const latest = latestOnly()

  async function load(): Promise<void> {
    if (!clubId.value) return
    loading.value = true
    failed.value = false
    try {
      const answer = await latest(read())
      if (!answer) return
      listed.value = answer
    } catch {
      failed.value = listed.value === none
      if (!failed.value) showToast('刷新失败，请稍后重试', 'error')
    }
    loading.value = false
  }

  function begin(): void {
    listed.value = none
    void load()
  }

  watch(clubId, begin, { immediate: true })

  return { listed, loading, failed, load, begin }
}
