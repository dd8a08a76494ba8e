import { toolboxIpc } from '@/shared/ipc/ToolboxIpc'
import {
  mergeToolboxConfig,
  type ToolboxConfigPatch,
  type ToolboxSnapshot,
} from '@/shared/settings/toolboxConfig'
import { broadcast } from '../ipc/broadcast'
import { userDataStore } from '../store/UserDataStore'
import { createMainLogger } from '../utils/mainLogger'
import { screenshotService } from './ScreenshotService'
import { toolboxSnapshot } from './toolboxDirs'

const logger = createMainLogger('工具箱')

export function patchToolbox(patch: ToolboxConfigPatch): {
  snapshot: ToolboxSnapshot
  shortcutError?: string
} {
  const changesShortcuts =
    patch.screenshotShortcut !== undefined || patch.fullscreenScreenshotShortcut !== undefined
  const shortcutError = changesShortcuts ? changeShortcuts(patch) : undefined
  if (!changesShortcuts) userDataStore.patchToolbox(patch)

  const snapshot = toolboxSnapshot()
  broadcast(toolboxIpc.changed, snapshot)
  return { snapshot, shortcutError }
}

/** What is stored is always what is registered: a refused combination keeps its previous value. */
function changeShortcuts(patch: ToolboxConfigPatch): string | undefined {
  const current = userDataStore.getToolbox()
  const config = mergeToolboxConfig(current, patch)
  const { rejected, error: shortcutError } = screenshotService.applyShortcuts(config)
  for (const field of rejected) config[field] = current[field]
  // One of them had taken the other's previous value.
  const region = config.screenshotShortcut.trim()
  if (region && region === config.fullscreenScreenshotShortcut.trim()) {
    config.screenshotShortcut = current.screenshotShortcut
    config.fullscreenScreenshotShortcut = current.fullscreenScreenshotShortcut
  }
  userDataStore.patchToolbox(config)

  if (rejected.length > 0) {
    const { error } = screenshotService.applyShortcuts(config)
    if (error) logger.warn('回滚后截图快捷键恢复失败', { error })
  }
  logger.info('截图快捷键已更新', {
    region: config.screenshotShortcut || '(未设置)',
    fullscreen: config.fullscreenScreenshotShortcut || '(未设置)',
    shortcutError,
  })
  return shortcutError
}
