import { app, type Event } from 'electron'
import { globalHotkeyService } from '../shortcut/GlobalHotkeyService'
import { createMainLogger } from '../utils/mainLogger'
import { destroyWindow, livingWindow } from '../windows/openWindows'
import { quitCleanup } from '../windows/QuitCleanup'

const logger = createMainLogger('App')

/** Holds the first quit request until the keyboard hook has stopped and the main window is done. */
export class QuitHold {
  #hotkeyStop?: Promise<void>
  /** Once true, a further quit request passes. */
  held = false
  /** A request has passed, and every window closes. */
  isOver = false
  #mustEnd = false

  /** For an installer, which can't replace a client that runs: no message window stays in the way. */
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
    if (this.#mustEnd) destroyWindow('message')
    const message = livingWindow('message')
    if (message?.isFocused()) {
      event.preventDefault()
      message.close()
      logger.info('before-quit 被消息窗截获，仅关闭消息窗')
      return
    }
    this.#hotkeyStop ??= stopHotkey()
    if (this.held) {
      this.isOver = true
      return
    }
    event.preventDefault()
    this.held = true
    // Neither of them ever fails.
    Promise.all([this.#hotkeyStop, quitCleanup.run()]).then(() => app.quit())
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
