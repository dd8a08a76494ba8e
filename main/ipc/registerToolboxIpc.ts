/*
 * Connects the toolbox channels to their main-process functions, handing the directory picker the
 * calling window along with the kind of directory.
 */
import { toolboxIpc } from '@/shared/ipc/ToolboxIpc'
import { patchToolbox } from '../toolbox/patchToolbox'
import { pickToolboxDirectory } from '../toolbox/pickToolboxDirectory'
import { toolboxSnapshot } from '../toolbox/toolboxDirs'
import { serve } from './serve'

export function registerToolboxIpc(): void {
  serve(toolboxIpc.get, toolboxSnapshot)
  serve(toolboxIpc.patch, patchToolbox)
  serve(toolboxIpc.pickDirectory, ({ kind }, caller) => pickToolboxDirectory(kind, caller))
}
