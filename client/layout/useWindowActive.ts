import { onMounted, onScopeDispose, ref } from 'vue'
import { getAppBridge } from '../core/bridge/appBridge'

/** Whether this page's window has the focus; without a desktop process it always has. */
export function useWindowActive(initial = true) {
  const isWindowActive = ref(initial)
  let end: (() => void) | undefined

  onMounted(() => {
    const bridge = getAppBridge()?.window
    if (!bridge) return
    let told = false
    end = bridge.onStateChanged(({ active }) => {
      told = true
      isWindowActive.value = active
    })
    bridge.getState().then(
      ({ active }) => {
        if (!told) isWindowActive.value = active
      },
      () => undefined,
    )
  })
  onScopeDispose(() => end?.())

  return { isWindowActive }
}
