import { once } from 'node:events'
import type { BrowserWindow } from 'electron'
import { pageUnreachable } from '@/shared/pageUnreachable'
import { delay } from '@/shared/utils/delay'
import { destroyWindow, presentWindow } from './openWindows'
import { aborted, onPageLoadFailure } from './pageLoadFailure'

/** Some servers take a request and never answer it. */
const longestWait = 15_000
/** Whoever asks waits for the page that was asked for last. */
let end = 0

/**
 * Brings the window forward with the page that was asked for. Fails when there is nothing to show:
 * the window ends then, unless it still has the page before.
 */
export async function webWindowShown(window: BrowserWindow): Promise<void> {
  const contents = window.webContents
  const hasPage = window.isVisible() || window.isMinimized()
  const over = new AbortController()
  const stopListening = onPageLoadFailure(window, ({ code }) => {
    if (code !== aborted) destroyWindow('web')
  })
  const news = hasPage
    ? [once(contents, 'did-navigate', over), once(contents, 'did-navigate-in-page', over)]
    : [once(window, 'show', over)]
  end = Date.now() + longestWait
  const isThere = await Promise.race([
    ...news,
    once(window, 'closed', over).then(() => false),
    untilEnd().then(() => false),
  ])
  over.abort()
  stopListening()
  if (isThere) {
    presentWindow(window)
    return
  }
  if (!hasPage) destroyWindow('web')
  else if (!window.isDestroyed()) contents.stop()
  throw new Error(pageUnreachable)
}

async function untilEnd(): Promise<void> {
  while (Date.now() < end) await delay(end - Date.now())
}
