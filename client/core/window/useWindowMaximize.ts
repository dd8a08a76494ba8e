import { onScopeDispose, ref } from 'vue'
import { getAppBridge } from '../bridge/appBridge'

/** Whether this page's window fills the screen; it changes only when the window says so. */
export function useWindowMaximize() {
  const isMaximized = ref(false)
  const bridge = getAppBridge()?.window

  if (bridge) {
    const follow = (maximized: boolean) => {
      isMaximized.value = maximized
    }
    bridge.isMaximized().then(follow, () => undefined)
    onScopeDispose(bridge.onMaximizedChanged(follow))
  }

  const toggleMaximize = () => (isMaximized.value ? bridge?.unmaximize() : bridge?.maximize())

  return { isMaximized, toggleMaximize }
}
