import { app, powerMonitor } from 'electron'
import { appWindows } from './AppWindows'
import { setApplicationMenu } from './bootstrap/applicationMenu'
import { liftBackgroundThrottling, throttlingExemptions } from './bootstrap/backgroundThrottling'
import { installDevToolsShortcut } from './bootstrap/devToolsShortcut'
import { quitHold } from './bootstrap/QuitHold'
import { installPageRecovery, keepImHost } from './bootstrap/recovery'
import { registerIpc } from './bootstrap/registerIpc'
import { installTextMenu } from './bootstrap/textMenu'
import { logUnhandledErrors } from './bootstrap/unhandledErrors'
import { installWindowOpenRule } from './bootstrap/windowOpening'
import { imHostRelay } from './ipc/ImHostRelay'
import { installDisplayMediaHandler } from './permission/installDisplayMediaHandler'
import { installPageAccess } from './permission/pageAccess'
import { globalHotkeyService } from './shortcut/GlobalHotkeyService'
import { userDataStore } from './store/UserDataStore'
import { keepUnfinishedRecordings } from './toolbox/recordingFiles'
import { screenshotService } from './toolbox/ScreenshotService'
import { appTray } from './tray/AppTray'
import { SetupNativeRuntime } from './trtc/sdk/setupNativeRuntime'
import { trtcRuntime } from './trtc/TrtcRuntime'
import { createMainLogger } from './utils/mainLogger'
import { closeFloatingWindow } from './windows/floatingVoice'
import { untilAllSent } from './windows/messagesOnTheWay'
import { livingWindow } from './windows/openWindows'
import { quitCleanup } from './windows/QuitCleanup'

const logger = createMainLogger('App')

liftBackgroundThrottling()
// Without the lock another client runs already; it comes forward by itself.
if (app.requestSingleInstanceLock()) start()
else app.quit()

function start(): void {
  logger.info('后台节流豁免状态', throttlingExemptions())
  // Windows shows no notification of a program that it can't name; an installer gives its shortcut
  // the same id.
  if (process.platform === 'win32') {
    app.setAppUserModelId(app.isPackaged ? 'Lumora.Client' : process.execPath)
  }
  logUnhandledErrors()
  installDevToolsShortcut()
  installWindowOpenRule()
  installTextMenu()
  installPageRecovery((role) => {
    if (role === 'main') leaveVoiceRoom()
    if (role === 'imHost') imHostRelay.resetHostReady()
  })
  registerIpc()
  followApp()
}

function followApp(): void {
  app.on('second-instance', () => appWindows.focusExistingWindow())
  app.whenReady().then(onReady)
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  app.on('before-quit', quitHold.onBeforeQuit)
  app.on('will-quit', releaseKeys)
  app.on('will-quit', keepUnfinishedRecordings)
  app.on('quit', releaseKeys)
  app.on('activate', () => {
    const main = livingWindow('main')
    if (main) appWindows.showMainWindow()
    else if (!livingWindow('auth')) appWindows.openAuth()
  })
  appWindows.onMainWindowLost(leaveVoiceRoom)
  appWindows.beforeMainCloses(() => {
    if (quitHold.isOver) return
    // A page that hangs would leave the microphone open.
    leaveVoiceRoom()
    return untilAllSent().then(() => quitCleanup.run({ keepsMessaging: true }))
  })
}

/** Without the main window's page nobody else would, and the microphone must not stay on air. */
function leaveVoiceRoom(): void {
  if (quitHold.isOver) return
  closeFloatingWindow()
  trtcRuntime.logout().catch((error) => logger.error('主窗关闭后退出实时通信失败', { error }))
}

function onReady(): void {
  logger.info('应用启动', { version: app.getVersion() })
  setApplicationMenu()
  appTray.setup({ show: () => appWindows.restoreMainFromTray(), quit: () => app.quit() })
  SetupNativeRuntime(false)
  // Nobody tells of a key that comes up meanwhile, and the microphone would stay on air.
  powerMonitor.on('suspend', () => globalHotkeyService.letGo())
  powerMonitor.on('lock-screen', () => globalHotkeyService.letGo())
  // Windows asks the main window instead.
  powerMonitor.on('shutdown', quitHold.onSessionEnd as () => void)
  installPageAccess()
  installDisplayMediaHandler(() => trtcRuntime.screenShare.getActiveScreenShareSource())
  const { error } = screenshotService.applyShortcuts(userDataStore.getToolbox())
  if (error) logger.warn('截图快捷键初始化失败', { error })
  keepImHost()
  // Its page shows itself when the user has to sign in or an update waits.
  appWindows.openAuth({ visible: false })
}

function releaseKeys(): void {
  globalHotkeyService.unregisterPtt()
  screenshotService.dispose()
}
