/*
 * Registers the channels with which pages control windows, in three groups: the caller's own
 * window, the main window and the others. Handlers reach a window either as the caller that serve
 * identified or through appWindows and the window modules. A chat for the message window travels
 * in two steps: openMessageWindow receives it, and consumePendingMessageChat hands it out later.
 */
import { app, type BrowserWindow } from 'electron'
import { windowIpc } from '@/shared/ipc/WindowIpc'
import { appWindows } from '../AppWindows'
import { userDataStore } from '../store/UserDataStore'
import { closeFloatingWindow, openFloatingWindow } from '../windows/floatingVoice'
import { takePendingChat } from '../windows/messageChat'
import { livingWindow, presentWindow, roleOf } from '../windows/openWindows'
import { showNotification } from '../windows/showNotification'
import { webWindowShown } from '../windows/webWindowShown'
import { windowState } from '../windows/windowState'
import { serve } from './serve'

export function registerWindowIpc(): void {
  registerOwnWindow()
  registerMainWindow()
  registerOtherWindows()
}

/** What a page does with its own window. */
function registerOwnWindow(): void {
  // Because of void, the page neither waits for the result of presentWindow nor receives it.
  serve(windowIpc.show, (_, caller) => void presentWindow(caller))
  serve(windowIpc.minimize, (_, caller) => caller.minimize())
  serve(windowIpc.maximize, (_, caller) => {
    // A window that can't be maximized stays as it is, and the page's call still succeeds.
    if (caller.isMaximizable()) caller.maximize()
  })
  serve(windowIpc.unmaximize, (_, caller) => {
    if (caller.isMaximizable()) caller.unmaximize()
  })
  serve(windowIpc.close, (_, caller) => closeFromPage(caller))
  serve(windowIpc.isMaximized, (_, caller) => caller.isMaximized())
  serve(windowIpc.getState, (_, caller) => windowState(caller))
}

function registerMainWindow(): void {
  serve(windowIpc.showMain, () => appWindows.showMainWindow())
  serve(windowIpc.navigateMain, ({ hash }) => appWindows.navigateMainWindow(hash))
  serve(windowIpc.minimizeToTray, () => appWindows.minimizeMainToTray())
  serve(windowIpc.flashMain, ({ active }) => {
    const main = livingWindow('main')
    // Only a start is held back while the main window has focus. A request with active false gets
    // through even then, so a running flash can be stopped.
    if (main && !(active && main.isFocused())) main.flashFrame(active)
  })
  serve(windowIpc.showNotification, (content) =>
    showNotification(content, () => appWindows.showMainWindow()),
  )
  serve(windowIpc.openDevTools, (_, { webContents }) => {
    // The throw rejects the page's call. Past this check the tools open for the calling window,
    // which need not be the main one.
    if (!userDataStore.isActiveUserDevelopment()) throw new Error('仅开发者成员可打开开发者工具')
    if (!webContents.isDevToolsOpened()) webContents.openDevTools({ mode: 'detach' })
  })
}

function registerOtherWindows(): void {
  serve(windowIpc.openFloating, (payload) => {
    openFloatingWindow(payload)
    return { success: true }
  })
  serve(windowIpc.closeFloating, () => {
    closeFloatingWindow()
    return { success: true }
  })
  serve(windowIpc.openScreenSharePopup, (payload) => {
    appWindows.openScreenSharePopup(payload)
    return { success: true }
  })
  serve(windowIpc.getScreenSharePopupState, () => appWindows.getScreenSharePopupState())
  serve(windowIpc.closeScreenSharePopup, () => {
    appWindows.closeScreenSharePopup()
    return { success: true }
  })
  serve(windowIpc.openMessageWindow, (request) => {
    appWindows.openMessageWindow(request?.chat)
  })
  serve(windowIpc.consumePendingMessageChat, takePendingChat)
  serve(windowIpc.openWeb, ({ url }) =>
    webWindowShown(appWindows.openWebWindow(validateWebWindowUrl(url))),
  )
}

/** The sign-in and the main window stand for the whole client. */
function closeFromPage(window: BrowserWindow): void {
  const role = roleOf(window)
  if (role === 'auth' || role === 'main') app.quit()
  else window.close()
}

function validateWebWindowUrl(text: string): string {
  // URL.parse returns null for unreadable text instead of throwing, which lets the page get the
  // message below.
  const address = URL.parse(text)
  if (!address) throw new Error('url 无法解析')
  if (!['file:', 'http:', 'https:'].includes(address.protocol)) {
    throw new Error(`不支持的协议: ${address.protocol}`)
  }
  // Windows would sign in to the computer that such an address names, with the user's own account.
  if (address.protocol === 'file:' && (address.host || address.pathname.startsWith('//'))) {
    throw new Error('不支持其他计算机上的文件')
  }
  // Returns the parsed form, so the window is opened with the address that was checked and not
  // with the raw text.
  return address.href
}
