import { tryOnScopeDispose } from '@vueuse/core'
import { computed, shallowRef } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import { isShareActive } from './applyShareState'

const ignore = () => undefined

/** Whether others see the user's screen, for places that show nothing else of shares. */
export function useIsSharing() {
  const trtc = getAppBridge()?.trtc
  const state = shallowRef<ScreenShareState>()
  const stopListening = trtc?.onScreenShareState((next) => {
    state.value = next
  })
  tryOnScopeDispose(() => stopListening?.())
  trtc
    ?.getScreenShareState()
    .then((first) => {
      // One that was pushed meanwhile is newer.
      state.value ??= first
    })
    .catch(ignore)

  return computed(() => state.value?.local === true && isShareActive(state.value))
}
