import { app, type Event } from 'electron'
import { globalHotkeyService } from '../shortcut/GlobalHotkeyService'
import { createMainLogger } from '../utils/mainLogger'
import { isSending, untilAllSent } from '../windows/messagesOnTheWay'
import { livingWindow } from '../windows/openWindows'
import { quitCleanup } from '../windows/QuitCleanup'
import { showNotification } from '../windows/showNotification'

const logger = createMainLogger('App')

/**
 * Holds a quit request until what is being sent has arrived, the keyboard hook has stopped and the
 * main window is done.
 */
export class QuitHold {
  #isWaiting = false
  #mustEnd = false
  /** The clean-up has begun: nothing stops the quit any more, and a further request passes. */
  held = false
  /** A request has passed, and every window closes. */
  isOver = false

  /** For an installer, which can't replace a client that runs: nothing stays in the way. */
  quitForGood(): void {
    this.#mustEnd = true
    app.quit()
  }

  /** The system would end the client in the middle of its work when the user shuts down. */
  readonly onSessionEnd = (event: Event): void => {
    event.preventDefault()
    this.quitForGood()
  }

  readonly onBeforeQuit = (event: Event): void => {
    if (this.held) {
      this.isOver = true
      return
    }
    event.preventDefault()
    const message = livingWindow('message')
    if (!this.#mustEnd && message?.isFocused()) {
      message.close()
      logger.info('before-quit 被消息窗截获，仅关闭消息窗')
    } else if (this.#mustEnd || this.#isWaiting || !isSending()) {
      this.#cleanUp()
    } else {
      this.#isWaiting = true
      logger.info('退出前等待消息发送完成')
      const body = '发送完成后自动退出；再次退出则不再等待。'
      void showNotification({ title: '消息仍在发送', body }, () => {})
      untilAllSent().then(() => this.#cleanUp())
    }
  }

  #cleanUp(): void {
    if (this.held) return
    this.held = true
    // Neither of them ever fails.
    Promise.all([stopHotkey(), quitCleanup.run()]).then(() => app.quit())
  }
}

export const quitHold = new QuitHold()

async function stopHotkey(): Promise<void> {
  try {
    await globalHotkeyService.shutdownForQuit()
  } catch (error) {
    logger.warn('退出前停止全局快捷键失败', { error })
  }
}
