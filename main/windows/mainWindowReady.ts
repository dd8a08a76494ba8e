import type { BrowserWindow } from 'electron'
import { onPageLoadFailure } from './pageLoadFailure'

const limit = 30_000

/**
 * Settles with the first of: page ready to be shown, not loadable or ended, limit passed. A page
 * that was prepared has been ready for long, and shows its window itself when it's drawn.
 */
export function mainWindowReady(window: BrowserWindow, isPrepared: boolean): Promise<void> {
  const sign = (isPrepared ? 'show' : 'ready-to-show') as 'show'
  return new Promise((resolve, reject) => {
    const ready = () => {
      stopWaiting()
      resolve()
    }
    const fail = (text: string) => {
      stopWaiting()
      reject(new Error(text))
    }
    const timer = setTimeout(() => fail('主窗加载超时'), limit)
    const stopListening = onPageLoadFailure(window, ({ code, description }) =>
      fail(`主窗加载失败: ${code} ${description}`),
    )
    // A page that dies on the way is loaded again, and doesn't know that its window waits for it.
    const { webContents } = window
    const awaitReload = () => webContents.once('did-finish-load', ready)
    const destroyed = () => fail('登录已失效，请重新登录')
    window.once(sign, ready)
    webContents.once('render-process-gone', awaitReload)
    window.once('closed', destroyed)
    // The way back to sign-in destroys the window. A quit closes it, and mustn't sign the user out.
    window.once('close', () => window.removeListener('closed', destroyed))

    function stopWaiting() {
      clearTimeout(timer)
      stopListening()
      webContents.removeListener('render-process-gone', awaitReload)
      window.removeListener(sign, ready)
      window.removeListener('closed', destroyed)
    }
  })
}
