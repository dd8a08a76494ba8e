import { computed, ref, shallowRef } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { type ExamClub, getExamClubs } from './examApi'
import { searchExamClubs } from './examClubSearch'

/** The clubs that examine new companions, as they are searched. */
export function useExamClubs() {
  const clubs = shallowRef<ExamClub[]>([])
  const query = ref('')
  const loading = ref(false)
  const failed = ref(false)
  const shownClubs = computed(() => searchExamClubs(clubs.value, query.value))
  const latest = latestOnly()

  async function load(): Promise<void> {
    loading.value = true
    try {
      const answer = await latest(getExamClubs({ silent: true }))
      if (!answer) return
      clubs.value = answer.list
      failed.value = false
    } catch (failure) {
      failed.value = !clubs.value.length
      if (!failed.value) {
        showToast(getRequestErrorMessage(failure, '考试俱乐部加载失败'), 'error')
      }
    }
    loading.value = false
  }
  void load()

  return { clubs, query, loading, failed, shownClubs, load }
}
