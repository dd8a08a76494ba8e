import type { BrowserWindow } from 'electron'
import {
  type LooseChatTarget,
  type ScreenSharePopupPayload,
  type ScreenSharePopupState,
  windowIpc,
} from '@/shared/ipc/WindowIpc'
import type { WindowRole } from '@/shared/windowRole'
import { authTokenStore } from './auth/AuthTokenStore'
import { tellSession } from './auth/sessionBroadcast'
import { quitHold } from './bootstrap/QuitHold'
import { push } from './ipc/broadcast'
import { imHostRelay } from './ipc/ImHostRelay'
import { createMainLogger } from './utils/mainLogger'
import { buildAuthWindow } from './windows/buildAuthWindow'
import { buildImHostWindow } from './windows/buildImHostWindow'
import { buildMainWindow } from './windows/buildMainWindow'
import { buildMessageWindow } from './windows/buildMessageWindow'
import { buildScreenSharePopupWindow } from './windows/buildScreenSharePopupWindow'
import { buildWebWindow } from './windows/buildWebWindow'
import { closeFloatingWindow } from './windows/floatingVoice'
import { mainWindowReady } from './windows/mainWindowReady'
import {
  handOverPendingChat,
  isChatOffered,
  setPendingChat,
  takePendingChat,
} from './windows/messageChat'
import { isSending } from './windows/messagesOnTheWay'
import {
  destroyWindow,
  endWindow,
  livingWindow,
  presentWindow,
  rememberWindow,
  watchEnd,
} from './windows/openWindows'
import { onPageLoadFailure } from './windows/pageLoadFailure'
import { prepareMainWindow, takePreparedMain } from './windows/preparedMain'

const logger = createMainLogger('应用')

/** Whether a sign-out ends the window of this kind; in this order. */
const endsWithSession: Record<WindowRole, boolean> = {
  floating: true,
  message: true,
  web: true,
  main: true,
  auth: false,
  imHost: false,
  // Its page follows the share that it shows.
  screenSharePopup: false,
}

/** Opens, presents and ends the client's windows: at most one of each kind. */
export class AppWindows {
  #screenSharePopupPayload: ScreenSharePopupPayload | null = null
  #wantedPage = ''
  #mainWindowLost = () => {}
  #mainFarewell = (): Promise<void> | undefined => undefined

  constructor(private readonly platform: NodeJS.Platform = process.platform) {}

  /** Called when the main window closes and the client didn't ask for it. */
  onMainWindowLost(handler: () => void): void {
    this.#mainWindowLost = handler
  }

  /** Asked when the system closes the main window, which goes out of sight and ends after it. */
  beforeMainCloses(farewell: () => Promise<void> | undefined): void {
    this.#mainFarewell = farewell
  }

  openWebWindow(url: string): BrowserWindow {
    const open = livingWindow('web')
    const window = open ?? buildWebWindow()
    if (!open) {
      rememberWindow('web', window, () => push(livingWindow('main'), windowIpc.webWindowClosed))
    }
    // The window itself logs a page that can't be loaded.
    window.loadURL(url).catch(() => undefined)
    logger.info(open ? 'Web 窗已复用' : 'Web 窗已创建', { url })
    return window
  }

  createImHostWindow(): void {
    if (livingWindow('imHost')) return
    imHostRelay.resetHostReady()
    const window = buildImHostWindow()
    rememberWindow('imHost', window, () => imHostRelay.resetHostReady())
    onPageLoadFailure(window, (failure) => logger.error('ImHost 加载失败', { ...failure }))
    logger.debug('ImHost 已创建')
  }

  openAuth({ visible = true } = {}): BrowserWindow {
    const open = livingWindow('auth')
    if (open) {
      if (visible) presentWindow(open)
      return open
    }
    const window = buildAuthWindow(this.platform)
    rememberWindow('auth', window, () => destroyWindow('preparedMain'))
    if (visible) window.once('ready-to-show', () => window.show())
    const prepare = () => prepareMainWindow(this.platform)
    // With a stored session it's needed at once; without one the form comes first.
    if (authTokenStore.getToken()) prepare()
    else window.once('ready-to-show', prepare)
    logger.info('认证窗已创建')
    return window
  }

  getScreenSharePopupState(): ScreenSharePopupState {
    const open = livingWindow('screenSharePopup') !== null
    return { open, payload: open ? this.#screenSharePopupPayload : null }
  }

  /** An open popup keeps showing what it shows. */
  openScreenSharePopup(payload: ScreenSharePopupPayload): void {
    const open = livingWindow('screenSharePopup')
    if (open) {
      if (open.isMinimized()) open.restore()
      else open.moveTop()
      return
    }
    const window = buildScreenSharePopupWindow(payload, this.platform)
    this.#screenSharePopupPayload = payload
    rememberWindow('screenSharePopup', window, () => {
      this.#screenSharePopupPayload = null
      push(livingWindow('main'), windowIpc.screenSharePopupClosed)
    })
  }

  closeScreenSharePopup(): void {
    livingWindow('screenSharePopup')?.close()
  }

  openMessageWindow(chat?: LooseChatTarget): BrowserWindow {
    const firstChat = setPendingChat(chat)
    const open = livingWindow('message')
    if (open) {
      if (presentWindow(open)) handOverPendingChat(open)
      return open
    }
    const window = buildMessageWindow(this.platform)
    window.on('close', (event) => {
      if (quitHold.isOver || !isSending(window)) return
      event.preventDefault()
      // Also when its page hangs: a quit would else go on closing the window in front.
      window.minimize()
      push(window, windowIpc.closeAsked)
    })
    // After the listener that may prevent the close.
    const isMissed = watchEnd(window)
    rememberWindow('message', window, () => {
      // Whoever closes the window has not seen a chat that its page hasn't taken yet.
      const unseen = takePendingChat()
      const isNews = unseen !== null && unseen !== firstChat && isChatOffered()
      if (!quitHold.isOver && (isNews || isMissed())) this.openMessageWindow(unseen ?? undefined)
      endUnreadMessaging()
    })
    window.once('ready-to-show', () => window.show())
    logger.info('消息窗已创建')
    return window
  }

  async openMainAndCloseAuth(): Promise<void> {
    const open = livingWindow('main')
    if (open) {
      presentWindow(open)
      destroyWindow('auth')
      return
    }
    const prepared = takePreparedMain()
    const window = prepared ?? buildMainWindow(this.platform)
    rememberWindow('main', window, () => {
      this.#mainWindowLost()
      endUnreadMessaging()
    })
    window.on('close', (event) => {
      const farewell = this.#mainFarewell()
      if (!farewell) return
      event.preventDefault()
      endWindow(window, farewell).then((isMissed) => isMissed && this.openAuth())
    })
    window.on('query-session-end', quitHold.onSessionEnd)
    // A prepared page waits for it.
    tellSession(window)
    try {
      await mainWindowReady(window, prepared !== null)
    } catch (error) {
      // By now another main window may have taken its place.
      if (livingWindow('main') === window) destroyWindow('main')
      throw error
    }
    presentWindow(window)
    this.#showWantedPage(window)
    destroyWindow('auth')
    logger.info('主窗已打开，认证窗已关闭')
  }

  returnToAuth(): void {
    this.endSession()
    presentWindow(this.openAuth())
    logger.info('已返回认证窗')
  }

  /** Nothing of it is left for whoever signs in next. */
  endSession(): void {
    closeFloatingWindow()
    for (const role of Object.keys(endsWithSession) as WindowRole[]) {
      if (endsWithSession[role]) destroyWindow(role)
    }
    endUnreadMessaging()
    this.#wantedPage = ''
  }

  showMainWindow(): void {
    const main = livingWindow('main')
    if (main) presentWindow(main)
  }

  /** The system may have closed the main window while others are open. */
  navigateMainWindow(hash: string): void {
    this.#wantedPage = hash.startsWith('#') ? hash : `#${hash}`
    const main = livingWindow('main')
    if (!main) this.openAuth()
    else if (presentWindow(main)) this.#showWantedPage(main)
  }

  #showWantedPage(main: BrowserWindow): void {
    if (this.#wantedPage) push(main, windowIpc.mainNavigate, { hash: this.#wantedPage })
    this.#wantedPage = ''
  }

  /** A second launch of the client brings the running one forward. */
  focusExistingWindow(): void {
    const main = livingWindow('main')
    if (!main) {
      this.openAuth()
      return
    }
    presentWindow(main)
    closeFloatingWindow()
  }

  restoreMainFromTray(): void {
    const main = livingWindow('main')
    if (!main) {
      this.openAuth()
      return
    }
    presentWindow(main)
    logger.info('主窗已从托盘恢复')
  }

  minimizeMainToTray(): void {
    const main = livingWindow('main')
    if (!main) return
    if (this.platform === 'darwin') {
      main.minimize()
      logger.info('主窗已最小化到程序坞')
    } else {
      main.hide()
      logger.info('主窗已隐藏到系统托盘')
    }
  }
}

/** Others would see the user online, and messages would count as delivered. */
function endUnreadMessaging(): void {
  if (!livingWindow('main') && !livingWindow('message')) imHostRelay.logOut()
}

export const appWindows = new AppWindows()
