import { screenRecordIpc } from '@/shared/ipc/ScreenRecordIpc'
import { revealScreenRecording, saveScreenRecording } from '../toolbox/recordingFiles'
import { resolveToolboxDir } from '../toolbox/toolboxDirs'
import { serve } from './serve'

export function registerScreenRecordIpc(): void {
  serve(screenRecordIpc.getDirectory, () => ({ path: resolveToolboxDir('screenRecord') }))
  serve(screenRecordIpc.save, saveScreenRecording)
  serve(screenRecordIpc.reveal, ({ path }) => {
    revealScreenRecording(path)
    return { success: true }
  })
}
