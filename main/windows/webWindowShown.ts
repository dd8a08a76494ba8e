import type { BrowserWindow } from 'electron'
import { pageUnreachable } from '@/shared/pageUnreachable'
import { destroyWindow } from './openWindows'
import { aborted, onPageLoadFailure } from './pageLoadFailure'

/** Some servers take a request and never answer it. */
const longestWait = 15_000
let timer: NodeJS.Timeout | undefined

/** Fails when there is nothing to show; then the window, which nobody has seen yet, ends. */
export async function webWindowShown(window: BrowserWindow): Promise<void> {
  if (window.isVisible()) return
  // Another page that was asked for meanwhile gets as long.
  clearTimeout(timer)
  timer = setTimeout(() => destroyWindow('web'), longestWait)
  await new Promise<void>((resolve, reject) => {
    const stopListening = onPageLoadFailure(window, ({ code }) => {
      if (code !== aborted) destroyWindow('web')
    })
    window.once('show', () => {
      stopListening()
      clearTimeout(timer)
      resolve()
    })
    // Everybody who asked for a page hears of it.
    window.once('closed', () => {
      clearTimeout(timer)
      reject(new Error(pageUnreachable))
    })
  })
}
