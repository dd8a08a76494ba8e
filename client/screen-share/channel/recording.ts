import { shallowRef } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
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

/** It ends with the share and tells why it failed, also when the user has left the share's page. */
export async function startRecording(dir?: string): Promise<void> {
  await screenRecorder.start({ dir })
  const stopListening = getAppBridge()?.trtc.onScreenShareState(({ local }) => {
    if (!local) stopRecording()
  })
  const forget = screenRecorder.subscribe(() => {
    const { state, lastError } = screenRecorder.status
    if (state !== 'idle') return
    forget()
    stopListening?.()
    if (lastError) showToast(lastError, 'error')
  })
}

/** Before the page ends for good: resolves when nothing is left to be saved. */
export async function finishRecording(): Promise<void> {
  stopRecording()
  await new Promise<void>((resolve) => {
    const look = () => {
      if (screenRecorder.status.state === 'idle') resolve()
    }
    screenRecorder.subscribe(look)
    look()
  })
}

/** Recording what the user shares. */
export function useShareRecording({ isOnAir }: ShareState) {
  const recordConfig = shallowRef<ScreenShareRecordConfig>({
    // Of a share that went on while the user was elsewhere.
    enabled: screenRecorder.status.state === 'recording',
    dir: '',
  })

  function keepRecordConfig({ enabled, dir }: ScreenShareRecordConfig): void {
    recordConfig.value = { enabled, dir: dir.trim() }
  }

  async function startShareRecording(): Promise<void> {
    try {
      await startRecording(recordConfig.value.dir)
      // The recorder may have been busy with its last file until nobody wanted this one any more.
      if (!isOnAir.value || !recordConfig.value.enabled) stopRecording()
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
