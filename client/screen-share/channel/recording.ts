import { shallowRef } from 'vue'
import { getRequestErrorMessage, showToast } from '@/client/core/http/request'
import type { ScreenShareRecordConfig } from '../api/records'
import { screenRecorder } from '../recorder/ScreenRecorder'
import type { ShareState } from './state'

/**
 * Also a recording that is still starting, which the recorder can't stop yet. Answers whether there
 * was one.
 */
export function stopRecording(): boolean {
  const { state } = screenRecorder.status
  screenRecorder.stop()
  if (state === 'starting') {
    const forget = screenRecorder.subscribe(() => {
      forget()
      screenRecorder.stop()
    })
  }
  return state === 'starting' || state === 'recording'
}

/** Recording what the user shares. */
export function useShareRecording({ isOnAir }: ShareState) {
  const recordConfig = shallowRef<ScreenShareRecordConfig>({ enabled: false, dir: '' })

  function keepRecordConfig({ enabled, dir }: ScreenShareRecordConfig): void {
    recordConfig.value = { enabled, dir: dir.trim() }
  }

  async function startShareRecording(): Promise<void> {
    const { dir } = recordConfig.value
    try {
      await screenRecorder.start({ dir })
      // The recorder may have been busy with its last file until after the share's end.
      if (!isOnAir.value) stopRecording()
      else if (screenRecorder.status.audioDowngraded) {
        showToast('未采集到源音频，本次录屏无声音', 'warning')
      }
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '录屏启动失败'), 'error')
    }
  }

  return {
    recordConfig,
    keepRecordConfig,
    startShareRecording,
    /** The user's choice while they share. */
    updateRecordConfig(config: ScreenShareRecordConfig): void {
      const wasEnabled = recordConfig.value.enabled
      keepRecordConfig(config)
      if (config.enabled === wasEnabled) return
      if (!config.enabled) {
        if (stopRecording()) showToast('已停止录制，录屏文件正在保存', 'info')
      } else if (isOnAir.value) void startShareRecording()
      else {
        const hint = '下次开始推流时自动录制（共享中可按 Ctrl+Alt+L 立即开始）'
        showToast(`已开启录制配置：${hint}`, 'info')
      }
    },
  }
}
