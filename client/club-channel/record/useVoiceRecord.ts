import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { VoiceRecordStatus } from '@/shared/ipc/VoiceRecordIpc'

const warn = failureWarner(createLogger('语音录音'))

/** The recorder of the voice room's sound, which runs on when nobody looks at it. */
export const useVoiceRecord = defineStore('voiceRecord', () => {
  const status = shallowRef<VoiceRecordStatus>({ recording: false })
  let subscribed = false

  /** The status follows the recorder from the first call on. */
  function ensureSubscription(): void {
    if (subscribed) return
    subscribed = true
    const recorder = getAppBridge()?.voiceRecord
    let isHeard = false
    const show = (current: VoiceRecordStatus) => {
      isHeard = true
      status.value = current
    }
    recorder?.onStatus(show)
    recorder
      ?.getStatus()
      .then((current) => isHeard || show(current))
      .catch(warn('读取录音状态失败'))
  }

  const start = () => resultOf(getAppBridge()?.voiceRecord.start(), '开始录音失败')
  const stop = () => resultOf(getAppBridge()?.voiceRecord.stop(), '停止录音失败')

  /** Shows the last recording in its folder. */
  async function reveal(): Promise<CommandResult> {
    const { filePath: path } = status.value
    if (!path) return { success: false, error: '暂无可定位的录音文件' }
    const answer = getAppBridge()?.voiceRecord.reveal({ path })
    return resultOf(answer, '定位录音文件失败', '无法打开录音位置')
  }

  return { status, ensureSubscription, start, stop, reveal }
})

/** A call that breaks is a failure like any other; `told` is for the user where no reason is given. */
async function resultOf(
  call: Promise<CommandResult> | undefined,
  failed: string,
  told = failed,
): Promise<CommandResult> {
  try {
    const answer = await call
    if (answer?.success) return answer
    warn(failed)(answer?.error || '未知原因')
    return { success: false, error: answer?.error || told }
  } catch (failure) {
    warn(failed)(failure)
    return { success: false, error: told }
  }
}
