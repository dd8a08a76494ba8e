import { tryOnScopeDispose } from '@vueuse/core'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { WindowStateSnapshot } from '@/shared/ipc/WindowIpc'

interface RestoreDismissOptions {
  /** The screen can take the room back now; otherwise the next return of the window asks again. */
  canDismiss: () => boolean
  onDismiss: () => void
}

const isPutAway = ({ minimized, visible }: WindowStateSnapshot) => minimized || !visible

export async function isMainWindowAway(): Promise<boolean> {
  const state = await getAppBridge()?.window.getState()
  return state !== undefined && isPutAway(state)
}

/** Tells the screen of a floated room when the user brings the main window back. */
export function useRestoreDismissWatcher({ canDismiss, onDismiss }: RestoreDismissOptions) {
  let armed = false
  let putAway = false

  const endStates = getAppBridge()?.window.onStateChanged((state) => {
    const isBack = putAway && !isPutAway(state)
    putAway = isPutAway(state)
    if (!armed || !isBack || !canDismiss()) return
    disarm()
    onDismiss()
  })

  /** Once the main window has been put away; one return is told. */
  async function armAfterMinimize(): Promise<void> {
    armed = true
    const state = await getAppBridge()?.window.getState()
    if (state) putAway = isPutAway(state)
  }

  function disarm(): void {
    armed = false
  }

  tryOnScopeDispose(() => {
    endStates?.()
    disarm()
  })

  return { armAfterMinimize, disarm }
}
