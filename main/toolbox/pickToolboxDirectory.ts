import { type BrowserWindow, dialog } from 'electron'
import {
  type ToolboxDirKind,
  type ToolboxSnapshot,
  toolboxDirFields,
} from '@/shared/settings/toolboxConfig'
import { createMainLogger } from '../utils/mainLogger'
import { patchToolbox } from './patchToolbox'
import { resolveToolboxDir, toolboxSnapshot } from './toolboxDirs'

const logger = createMainLogger('工具箱')

const titles: Record<ToolboxDirKind, string> = {
  screenRecord: '选择录屏保存目录',
  voiceRecord: '选择录音保存目录',
  screenshot: '选择截图保存目录',
}

/** Asks the user for a folder and keeps it at once. */
export async function pickToolboxDirectory(
  kind: ToolboxDirKind,
  owner: BrowserWindow,
): Promise<{ canceled: boolean; snapshot: ToolboxSnapshot }> {
  const { canceled, filePaths } = await dialog.showOpenDialog(owner, {
    title: titles[kind],
    defaultPath: resolveToolboxDir(kind),
    properties: ['openDirectory', 'createDirectory'],
  })
  const [folder] = filePaths
  if (canceled || !folder) return { canceled: true, snapshot: toolboxSnapshot() }

  const { snapshot } = patchToolbox({ [toolboxDirFields[kind]]: folder })
  logger.info('工具箱目录已更新', { kind, folder })
  return { canceled: false, snapshot }
}
