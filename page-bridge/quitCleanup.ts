import { appIpc, type QuitCleanupRequest } from '@/shared/ipc/AppIpc'
import { errorText } from '@/shared/utils/errorText'
import { type Dispose, send, subscribe } from './channels'

let early: QuitCleanupRequest | undefined
let stopWaiting: Dispose

/** A client that is told to quit while it starts asks before the page can answer. */
export function awaitQuitCleanup(): void {
  stopWaiting = subscribe(appIpc.beforeQuitCleanup, (request) => {
    early = request
  })
}

/** Runs the task for every clean-up request and tells the desktop process how it ended. */
export function onBeforeQuitCleanup(task: (request: QuitCleanupRequest) => unknown): Dispose {
  const cleanUp = (request: QuitCleanupRequest) =>
    setTimeout(async () => {
      const { requestId } = request
      try {
        await task(request)
        send(appIpc.beforeQuitCleanupDone, { requestId, ok: true })
      } catch (error) {
        send(appIpc.beforeQuitCleanupDone, { requestId, ok: false, error: errorText(error) })
      }
    })

  stopWaiting()
  if (early) cleanUp(early)
  early = undefined
  return subscribe(appIpc.beforeQuitCleanup, cleanUp)
}
