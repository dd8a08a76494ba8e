import { onScopeDispose, shallowRef } from 'vue'
import { screenRecorder } from './ScreenRecorder'

/** The recorder's status for a component to show and to watch. */
export function useRecorderStatus() {
  const status = shallowRef({ ...screenRecorder.status })
  const stop = screenRecorder.subscribe(() => {
    status.value = { ...screenRecorder.status }
  })
  onScopeDispose(stop)
  return status
}
