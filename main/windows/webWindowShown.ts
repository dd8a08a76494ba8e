import type { BrowserWindow } from 'electron'
import { pageUnreachable } from '@/shared/pageUnreachable'
import { destroyWindow } from './openWindows'
import { aborted, onPageLoadFailure } from './pageLoadFailure'

/** Fails when there is nothing to show; then the window, which nobody has seen yet, ends. */
export async function webWindowShown(window: BrowserWindow): Promise<void> {
  if (window.isVisible()) return
  await new Promise<void>((resolve, reject) => {
    const stopListening = onPageLoadFailure(window, ({ code }) => {
      if (code !== aborted) destroyWindow('web')
    })
    window.once('show', () => {
      stopListening()
      resolve()
    })
    // Everybody who asked for a page hears of it.
    window.once('closed', () => reject(new Error(pageUnreachable)))
  })
}
