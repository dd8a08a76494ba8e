import { app } from 'electron'
import {
  type ToolboxDirKind,
  type ToolboxSnapshot,
  toolboxDirFields,
} from '@/shared/settings/toolboxConfig'
import { userDataStore } from '../store/UserDataStore'

type SystemFolder = 'pictures' | 'videos' | 'downloads' | 'documents'

const recordings: SystemFolder[] = ['videos', 'downloads', 'documents']
const defaultFolders: Record<ToolboxDirKind, SystemFolder[]> = {
  screenRecord: recordings,
  voiceRecord: recordings,
  screenshot: ['pictures', ...recordings],
}

/** The folder in effect: the one that the user has chosen, else the system's own. */
export function resolveToolboxDir(kind: ToolboxDirKind): string {
  const chosen = userDataStore.getToolbox()[toolboxDirFields[kind]].trim()
  return chosen || firstKnownFolder(defaultFolders[kind])
}

/** The system can't name every folder on every machine. */
function firstKnownFolder([folder, ...others]: SystemFolder[]): string {
  if (!folder) return ''
  try {
    return app.getPath(folder)
  } catch {
    return firstKnownFolder(others)
  }
}

export const toolboxSnapshot = (): ToolboxSnapshot => ({
  config: userDataStore.getToolbox(),
  effectiveDirs: {
    screenRecordDir: resolveToolboxDir('screenRecord'),
    voiceRecordDir: resolveToolboxDir('voiceRecord'),
    screenshotDir: resolveToolboxDir('screenshot'),
  },
})
