import { computed, ref } from 'vue'
import { afterLostAnswer, sentAgain } from '@/client/core/http/afterLostAnswer'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { type OnlineMode, useUserStore } from '@/client/core/stores/user'

/** The user's choice between being seen and being invisible. */
export function useOnlineMode() {
  const user = useUserStore()
  const current = computed((): OnlineMode => (user.profile?.online_mode === 1 ? 1 : 0))
  const applying = ref<OnlineMode>()

  /** Answers whether the new mode holds. */
  async function choose(mode: OnlineMode): Promise<boolean> {
    if (applying.value !== undefined || mode === current.value) return false
    applying.value = mode
    try {
      const apply = () => user.updateOnlineMode(mode, { skipErrorToast: true }).then(() => true)
      await apply().catch(afterLostAnswer(sentAgain(apply)))
      showToast('在线状态已更新', 'success')
      return true
    } catch (failure) {
      showToast(`在线状态更新失败：${getRequestErrorMessage(failure)}`, 'error')
      return false
    } finally {
      applying.value = undefined
    }
  }

  return { current, applying, choose }
}
