import { useEventListener } from '@vueuse/core'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { startRecording, stopRecording } from '@/client/screen-share/channel/recording'
import { screenRecorder } from '@/client/screen-share/recorder/ScreenRecorder'
import type { ChannelScreenShare } from './useShareViews'

type RecordedShare = Pick<ChannelScreenShare, 'sharingBySelf' | 'recordConfig'>

/** Ctrl+Alt+L records what the user shares, and ends the recording. */
export function useRecordShortcut(share: RecordedShare): void {
  useEventListener(window, 'keydown', (press) => {
    const { ctrlKey, altKey, shiftKey, metaKey, code, key } = press
    const isL = code === 'KeyL' || key.toLowerCase() === 'l'
    if (!isL || !ctrlKey || !altKey || shiftKey || metaKey) return
    press.preventDefault()
    press.stopPropagation()
    if (share.sharingBySelf.value) void toggleRecording(share)
    else showToast('请先发起屏幕共享，再使用录屏', 'info')
  })
}

async function toggleRecording({ recordConfig }: RecordedShare): Promise<void> {
  const { status } = screenRecorder
  if (stopRecording()) {
    recordConfig.value = { enabled: false, dir: '' }
    return showToast('已停止录制，正在保存录屏文件', 'info')
  }
  if (status.state !== 'idle') return
  try {
    await startRecording()
    // The next press may have ended it already.
    if (screenRecorder.status.state !== 'recording') return
    recordConfig.value = { enabled: true, dir: '' }
    showToast('已开始录制（自动录制与共享同源的画面）', 'info')
    if (status.audioDowngraded) showToast('未采集到源音频，本次录屏无声音', 'warning')
  } catch (failure) {
    showToast(status.lastError || getRequestErrorMessage(failure, '录屏启动失败'), 'error')
  }
}
