import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { type VoiceRecordStatus, voiceRecordIpc } from '@/shared/ipc/VoiceRecordIpc'
import { fileTimestamp } from '@/shared/utils/localTimestamp'
import { broadcast } from '../../ipc/broadcast'
import { resolveToolboxDir } from '../../toolbox/toolboxDirs'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { runCleanupStep } from '../runCleanupStep'

const logger = createMainLogger('TRTC')

type StartAnswer = CommandResult & { filePath?: string }

/** Records everything that is heard in the room into one file. */
export class VoiceRecording {
  #status: VoiceRecordStatus = { recording: false }

  constructor(private readonly engine: MediaEngine) {}

  getStatus(): VoiceRecordStatus {
    return { ...this.#status }
  }

  start(): Promise<StartAnswer> {
    return this.engine.enqueue(() => this.#start())
  }

  stop(): Promise<{ success: true; filePath?: string }> {
    return this.engine.enqueue(() => {
      this.end()
      return { success: true, filePath: this.#status.filePath }
    })
  }

  /** Also called when the room is left; does nothing when nothing records. */
  end(): void {
    if (!this.#status.recording) return
    const { filePath } = this.#status
    runCleanupStep('stopAudioRecording', () => this.engine.cloud?.stopAudioRecording?.())
    this.#change({ recording: false, filePath })
    logger.info('语音录音已停止', { filePath })
  }

  #start(): StartAnswer {
    const { cloud, state } = this.engine
    if (!cloud || !state.inRoom) return { success: false, error: '请先进入语音频道' }
    const running = this.#status
    if (running.recording) {
      return { success: false, error: '当前已在录音中', filePath: running.filePath }
    }
    if (!cloud.startAudioRecording) {
      return { success: false, error: '当前 TRTC SDK 不支持本地录音' }
    }

    const now = new Date()
    const folder = resolveToolboxDir('voiceRecord')
    const filePath = join(folder, `lumor-voice-${fileTimestamp(now)}.aac`)
    try {
      // Without a wait, in which the room could be left.
      mkdirSync(folder, { recursive: true })
    } catch (error) {
      logger.warn('录音目录创建失败', { folder, error })
      return this.#fail('录音目录不可写，请在设置-工具箱中更换目录')
    }

    const code = this.#startInSdk(filePath)
    if (code < 0) return this.#fail(`录音启动失败（错误码 ${code}）`)
    this.#change({ recording: true, startedAt: now.getTime(), filePath })
    logger.info('语音录音已开始', { filePath })
    return { success: true, filePath }
  }

  #startInSdk(filePath: string): number {
    try {
      const recording = { filePath, recordingContent: 0, maxDurationPerFile: 0 }
      return this.engine.cloud?.startAudioRecording?.(recording) ?? 0
    } catch (error) {
      logger.warn('录音启动异常', { error })
      return -1
    }
  }

  #fail(error: string): StartAnswer {
    this.#change({ ...this.#status, error })
    return { success: false, error }
  }

  #change(status: VoiceRecordStatus): void {
    this.#status = status
    broadcast(voiceRecordIpc.status, this.getStatus())
  }
}
