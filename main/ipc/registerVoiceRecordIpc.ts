/*
 * Lets a page start, stop and query the voice recording of trtcRuntime and reveal a recorded file.
 */
import { isAbsolute } from 'node:path'
import { voiceRecordIpc } from '@/shared/ipc/VoiceRecordIpc'
import { revealVoiceRecording } from '../toolbox/recordingFiles'
import { trtcRuntime } from '../trtc/TrtcRuntime'
import { serve } from './serve'

export function registerVoiceRecordIpc(): void {
  serve(voiceRecordIpc.start, () => trtcRuntime.recording.start())
  serve(voiceRecordIpc.stop, () => trtcRuntime.recording.stop())
  serve(voiceRecordIpc.getStatus, () => trtcRuntime.recording.getStatus())
  serve(voiceRecordIpc.reveal, ({ path }) => {
    // What a relative path means would depend on the process's working directory, so it is turned
    // down.
    if (!isAbsolute(path)) throw new Error('录音定位参数无效')
    return revealVoiceRecording(path)
  })
}
