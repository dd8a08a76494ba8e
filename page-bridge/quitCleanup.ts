import { appIpc } from '../shared/ipc/AppIpc'
import { type Dispose, send, subscribe } from './channels'

/** Runs the task for every clean-up request and tells the desktop process how it ended. */
export function onBeforeQuitCleanup(task: () => unknown): Dispose {
  return subscribe(appIpc.beforeQuitCleanup, ({ requestId }) => {
    setTimeout(async () => {
      try {
        await task()
        send(appIpc.beforeQuitCleanupDone, { requestId, ok: true })
      } catch (error) {
        const text = error instanceof Error ? error.message : String(error)
        send(appIpc.beforeQuitCleanupDone, { requestId, ok: false, error: text })
      }
    })
  })
}
