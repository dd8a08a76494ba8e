import { onMounted, onUnmounted, ref } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { WindowStateSnapshot } from '@/shared/ipc/WindowIpc'

/** Whether this page's window has the focus; without a desktop process it keeps the first value. */
export function useWindowActive(initial = true) {
  const isWindowActive = ref(initial)
  const follow = ({ active }: WindowStateSnapshot) => {
    isWindowActive.value = active
  }
  let end: (() => void) | undefined

  onMounted(() => {
    const bridge = getAppBridge()?.window
    end = bridge?.onStateChanged(follow)
    bridge?.getState().then(follow, () => undefined)
  })
  onUnmounted(() => end?.())

  return { isWindowActive }
}
