import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { SaveRecordingResult } from '@/shared/ipc/ScreenRecordIpc'

const pieceBytes = 1024 ** 2

/** In pieces: all at once, an hour's recording would hold up both processes and fill their memory. */
export async function saveRecording(
  recording: Blob,
  fileName: string,
  folder: string,
): Promise<SaveRecordingResult | undefined> {
  const total = recording.size
  let dir = folder
  for (let offset = 0; ; offset += pieceBytes) {
    const piece = recording.slice(offset, offset + pieceBytes)
    const data = new Uint8Array(await piece.arrayBuffer())
    const answer = await getAppBridge()?.screenRecord.save({ fileName, data, dir, offset, total })
    if (!answer?.success || offset + pieceBytes >= total) return answer
    // The folder in effect may be another one by now.
    dir = answer.path.slice(0, -fileName.length)
  }
}
