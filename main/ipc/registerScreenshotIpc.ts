import { screenshotIpc } from '@/shared/ipc/ScreenshotIpc'
import { screenshotService } from '../toolbox/ScreenshotService'
import { push } from './broadcast'
import { serve } from './serve'

export function registerScreenshotIpc(): void {
  serve(screenshotIpc.start, ({ requestId, mode, hideWindow }, ownerWindow) => {
    if (mode === 'fullscreen') {
      screenshotService.startFullscreen()
      return { accepted: true }
    }
    return screenshotService.startRegion({
      hideWindow,
      ownerWindow,
      onDone: (outcome) => push(ownerWindow, screenshotIpc.done, { requestId, ...outcome }),
    })
  })
}
