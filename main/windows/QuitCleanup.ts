import { appIpc, type QuitCleanupAnswer } from '@/shared/ipc/AppIpc'
import { errorText } from '@/shared/utils/errorText'
import { createRequestId } from '@/shared/utils/requestId'
import { push } from '../ipc/broadcast'
import { createMainLogger } from '../utils/mainLogger'
import { livingWindow } from './openWindows'

const limit = 12_000

const logger = createMainLogger('应用')

interface RunningCleanup {
  requestId: string
  done: Promise<void>
  finish: () => void
}

/** Lets the main window leave its room and sign out of its services before the client ends. */
class QuitCleanup {
  #running: RunningCleanup | null = null

  /** Never fails, and never keeps the client from quitting for longer than the limit. */
  run({ keepsMessaging = false } = {}): Promise<void> {
    if (this.#running) return this.#running.done
    const requestId = createRequestId()
    const running = this.#start(requestId)
    const main = livingWindow('main')
    const ask = () => push(main, appIpc.beforeQuitCleanup, { requestId, keepsMessaging })
    try {
      if (ask()) {
        // A page that is still on its way doesn't hear the first request.
        main?.webContents.once('did-finish-load', ask)
        main?.once('closed', running.finish)
        logger.debug('已通知主窗执行退出前清理', { requestId })
      } else {
        running.finish()
      }
    } catch (failure) {
      const error = errorText(failure)
      logger.warn('通知主窗退出前清理失败，继续关闭应用', { requestId, error })
      running.finish()
    }
    return running.done
  }

  complete({ requestId, ok, error }: QuitCleanupAnswer): void {
    if (this.#running?.requestId !== requestId) return
    if (ok) logger.info('退出前清理已完成', { requestId })
    else logger.warn('退出前清理失败，继续关闭应用', { requestId, error })
    this.#running.finish()
  }

  #start(requestId: string): RunningCleanup {
    let finish = () => {}
    const done = new Promise<void>((resolve) => {
      const timer = setTimeout(() => {
        logger.warn('退出前清理超时，继续关闭应用', { requestId })
        finish()
      }, limit)
      finish = () => {
        clearTimeout(timer)
        this.#running = null
        resolve()
      }
    })
    this.#running = { requestId, done, finish }
    return this.#running
  }
}

export const quitCleanup = new QuitCleanup()
