import { app, BrowserWindow } from 'electron'
import type { WindowRole } from '@/shared/windowRole'
import { appWindows } from '../AppWindows'
import { createMainLogger } from '../utils/mainLogger'
import { noteSending } from '../windows/messagesOnTheWay'
import { livingWindow, roleOf } from '../windows/openWindows'
import { aborted } from '../windows/pageLoadFailure'
import { quitHold } from './QuitHold'

const logger = createMainLogger('App')

const shortestPause = 200
const longestPause = 60_000

/** A page whose process has died, and its window with it, stays dead until it's loaded again. */
export function installPageRecovery(onPageGone: (role: WindowRole | null) => void): void {
  app.on('web-contents-created', (_created, contents) => {
    const nextPause = growingPause()
    const ownWindow = () => BrowserWindow.fromWebContents(contents)
    const sendsNoMore = () => {
      const window = ownWindow()
      if (window) noteSending(window, false)
    }
    let timer: NodeJS.Timeout | undefined
    const loadAgain = () => {
      clearTimeout(timer)
      timer = setTimeout(() => contents.isDestroyed() || contents.reload(), nextPause())
    }

    contents.on('render-process-gone', (_gone, { reason }) => {
      const window = ownWindow()
      // Developer tools come back when somebody opens them.
      if (!window) return
      const role = roleOf(window)
      sendsNoMore()
      logger.error('页面进程已退出，重新加载', { role, reason })
      onPageGone(role)
      loadAgain()
    })
    // The next document knows nothing of what the last one sent, nor of the room that it was in.
    contents.on('did-navigate', () => {
      sendsNoMore()
      if (roleOf(ownWindow()) === 'main') onPageGone('main')
    })
    // Else its window could not be closed.
    contents.on('unresponsive', sendsNoMore)
    contents.on('did-fail-load', (_failed, code, _description, _url, isMainFrame) => {
      // Nobody sees the messaging host, so nobody else would try again.
      if (isMainFrame && code !== aborted && roleOf(ownWindow()) === 'imHost') loadAgain()
    })
  })
}

/** Opens the messaging host, and a new one whenever it closes before the client quits. */
export function keepImHost(): void {
  const nextPause = growingPause()
  const open = () => {
    if (quitHold.held) return
    appWindows.createImHostWindow()
    livingWindow('imHost')?.once('closed', () => setTimeout(open, nextPause()))
  }
  open()
}

/** Longer from one trouble to the next, and short again after a quiet time. */
function growingPause(): () => number {
  let pause = 0
  let lastTrouble = 0
  return () => {
    const isQuiet = Date.now() - lastTrouble > 2 * longestPause
    pause = isQuiet ? shortestPause : Math.min(2 * pause, longestPause)
    lastTrouble = Date.now()
    return pause
  }
}
