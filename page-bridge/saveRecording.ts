import {
  type SaveRecordingResult,
  type ScreenRecording,
  screenRecordIpc,
} from '@/shared/ipc/ScreenRecordIpc'
import { invoke } from './channels'

const pieceBytes = 1024 ** 2

/** In pieces: all at once, an hour's recording would hold up both processes and fill their memory. */
export async function saveRecording(
  recording: Pick<ScreenRecording, 'fileName' | 'data' | 'dir'>,
): Promise<SaveRecordingResult> {
  const total = recording?.data?.byteLength
  // To be refused.
  if (!total) return invoke(screenRecordIpc.save, recording)

  let { dir } = recording
  for (let offset = 0; ; offset += pieceBytes) {
    // A copy, for a view would take all the bytes along.
    const data = recording.data.slice(offset, offset + pieceBytes)
    const answer = await invoke(screenRecordIpc.save, { ...recording, dir, data, offset, total })
    if (!answer.success || offset + pieceBytes >= total) return answer
    // The folder in effect may be another one by now.
    dir = answer.path.slice(0, -recording.fileName.trim().length)
  }
}
