import type { BrowserWindow } from 'electron'
import { onPageLoadFailure } from './pageLoadFailure'

const limit = 30_000

/** Settles with the first of: page ready to be shown, page not loadable, limit passed. */
export function mainWindowReady(window: BrowserWindow): Promise<void> {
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
    window.once('ready-to-show', ready)

    function stopWaiting() {
      clearTimeout(timer)
      stopListening()
      window.removeListener('ready-to-show', ready)
    }
  })
}
