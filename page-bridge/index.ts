import { contextBridge } from 'electron'
import { buildSettings } from '@/shared/buildSettings'
import { appIpc } from '@/shared/ipc/AppIpc'
import { type WindowRole, windowRoleArgument, windowRoles } from '@/shared/windowRole'
import { createAppBridge } from './appBridge'
import { readSync } from './channels'
import { listenForImEvents } from './imEvents'
import { awaitQuitCleanup } from './quitCleanup'
import { detachScreenShareView } from './ScreenShareRenderClient'
import { webPageBridge } from './webPageBridge'

const isRole = (role: string | undefined): role is WindowRole =>
  windowRoles.includes(role as WindowRole)

const argument = process.argv.find((text) => text.startsWith(windowRoleArgument))?.split('=')[1]

contextBridge.exposeInMainWorld(buildSettings.webPageBridgeName, webPageBridge)
// An outside page gets nothing more, not even the listeners.
if (argument !== 'web') publishAppBridge()

function publishAppBridge() {
  listenForImEvents()
  awaitQuitCleanup()
  window.addEventListener('unload', () => detachScreenShareView())

  const bootstrap = readSync(appIpc.bootstrap)
  const role = isRole(argument) ? argument : bootstrap.windowRole
  if (!isRole(role) || role === 'web') return

  contextBridge.exposeInMainWorld('AppBridge', createAppBridge(role, bootstrap))
  contextBridge.exposeInMainWorld('AppPlatform', { platform: bootstrap.buildInfo.platform })
}
