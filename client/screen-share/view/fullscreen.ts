import { useEventListener } from '@vueuse/core'
import { onBeforeUnmount, onMounted, type Ref, ref, watch } from 'vue'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'

/** Before a dialog opens, and before the share makes room for something else. */
export async function leaveFullscreen(): Promise<void> {
  if (document.fullscreenElement) await document.exitFullscreen().catch(() => undefined)
}

/** Full screen for a share and the channel's chat beside it, or for the share alone. */
export function useShareFullscreen(
  panel: Readonly<Ref<HTMLElement | null>>,
  tell: (isFullscreen: boolean) => void,
) {
  const isFullscreen = ref(false)
  const target = () => panel.value?.closest('.club-channel') ?? panel.value

  function look(): void {
    const shown = document.fullscreenElement
    isFullscreen.value = shown !== null && shown === target()
  }
  onMounted(look)
  useEventListener(document, 'fullscreenchange', look)
  watch(isFullscreen, tell)

  async function toggle(): Promise<void> {
    try {
      if (document.fullscreenElement) await document.exitFullscreen()
      else await target()?.requestFullscreen()
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '切换全屏失败'), 'error')
    }
  }

  onBeforeUnmount(() => {
    if (!document.fullscreenElement) return
    tell(false)
    void leaveFullscreen()
  })

  return { isFullscreen, toggle }
}
