import { errorText } from '@/shared/utils/errorText'
import { fileTimestamp } from '@/shared/utils/localTimestamp'
import { saveRecording } from './saveRecording'

export interface ScreenRecorderStatus {
  state: 'idle' | 'starting' | 'recording' | 'stopping'
  elapsedSeconds: number
  lastSavedPath: string | null
  lastError: string | null
  /** The source gave no sound. */
  audioDowngraded: boolean
}

const formats = ['video/webm;codecs=vp9,opus', 'video/webm;codecs=vp8,opus', 'video/webm']
const longestMs = 3_600_000

/** Writes what the user shares into a file of their own. */
export class ScreenRecorder {
  /** Changes in place. */
  readonly status: ScreenRecorderStatus = {
    state: 'idle',
    elapsedSeconds: 0,
    lastSavedPath: null,
    lastError: null,
    audioDowngraded: false,
  }

  private readonly listeners = new Set<() => void>()
  private recorder: MediaRecorder | null = null
  private stream: MediaStream | null = null
  private pieces: Blob[] = []
  private tick?: number
  private recordDir = ''

  /** The listener reads `status`. Answers how to stop listening. */
  subscribe(listener: () => void): () => void {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  notify(): void {
    for (const listener of [...this.listeners]) listener()
  }

  get supported(): boolean {
    return 'MediaRecorder' in globalThis && 'getDisplayMedia' in (navigator.mediaDevices ?? {})
  }

  /** Fails with an error whose text can be shown. */
  async start({ dir = '' }: { dir?: string } = {}): Promise<void> {
    if (!this.supported) throw new Error('当前环境不支持本地录屏')
    // The last recording is still being saved.
    while (this.status.state === 'stopping') await this.nextNews()
    if (this.status.state !== 'idle') return
    this.recordDir = dir.trim()
    this.change({ state: 'starting', lastError: null, audioDowngraded: false })
    try {
      await this.record()
    } catch (failure) {
      this.finishRelease()
      const isRefused = /denied|Permission/.test(errorText(failure))
      const lastError = isRefused ? '录屏需要屏幕采集权限，已取消' : '录屏启动失败'
      Object.assign(this.status, { state: 'idle', lastError })
      throw new Error(lastError)
    } finally {
      this.notify()
    }
  }

  /** Acts only while recording: whoever ends a start has to wait for its recording. */
  stop(): void {
    if (this.status.state !== 'recording') return
    this.change({ state: 'stopping' })
    try {
      this.recorder?.stop()
    } catch {
      this.finishRelease()
      this.change({ state: 'idle', lastError: '录屏保存失败' })
    }
  }

  async finalize(): Promise<void> {
    // The recorder also ends by itself, with its last track.
    if (this.status.state === 'recording') this.change({ state: 'stopping' })
    const pieces = this.pieces
    this.pieces = []
    this.finishRelease()
    this.change({ state: 'idle', ...(await this.save(pieces)) })
  }

  finishRelease(): void {
    clearInterval(this.tick)
    this.recorder = null
    this.releaseStreams()
    this.status.elapsedSeconds = 0
  }

  releaseStreams(): void {
    this.stream?.getVideoTracks()[0]?.removeEventListener('ended', this.onSourceGone)
    for (const track of this.stream?.getTracks() ?? []) track.stop()
    this.stream = null
  }

  private readonly onSourceGone = () => this.stop()

  private async record(): Promise<void> {
    const video = { frameRate: { ideal: 30 } }
    const stream = await navigator.mediaDevices.getDisplayMedia({ video, audio: true })
    this.stream = stream
    this.status.audioDowngraded = stream.getAudioTracks().length === 0

    const mimeType = formats.find((format) => MediaRecorder.isTypeSupported(format))
    const options = mimeType ? { mimeType, videoBitsPerSecond: 4_000_000 } : undefined
    this.recorder = new MediaRecorder(stream, options)
    this.pieces = []
    this.recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) this.pieces.push(data)
    }
    this.recorder.onstop = () => this.finalize()
    this.recorder.start(5000)

    const startedAt = Date.now()
    Object.assign(this.status, { state: 'recording', elapsedSeconds: 0 })
    this.tick = window.setInterval(() => this.count(Date.now() - startedAt), 1000)
    stream.getVideoTracks()[0]?.addEventListener('ended', this.onSourceGone)
  }

  private count(elapsedMs: number): void {
    this.status.elapsedSeconds = Math.floor(elapsedMs / 1000)
    if (elapsedMs < longestMs) {
      this.notify()
    } else {
      this.status.lastError = '单次录制最长 1 小时，已自动结束'
      this.stop()
    }
  }

  private async save(pieces: Blob[]): Promise<Partial<ScreenRecorderStatus>> {
    try {
      const recording = new Blob(pieces, { type: 'video/webm' })
      if (recording.size === 0) return { lastError: '录屏无有效数据，已丢弃' }
      const now = new Date()
      const milliseconds = String(now.getMilliseconds()).padStart(3, '0')
      const fileName = `lumor-screen-${fileTimestamp(now)}-${milliseconds}.webm`
      const answer = await saveRecording(recording, fileName, this.recordDir)
      if (answer?.success) return { lastSavedPath: answer.path }
      return { lastError: answer?.error || '录屏保存失败' }
    } catch (failure) {
      return { lastError: errorText(failure, '录屏保存失败（IPC 异常）') }
    }
  }

  private change(news: Partial<ScreenRecorderStatus>): void {
    Object.assign(this.status, news)
    this.notify()
  }

  private nextNews(): Promise<void> {
    return new Promise((resolve) => {
      const forget = this.subscribe(() => {
        forget()
        resolve()
      })
    })
  }
}

export const screenRecorder = new ScreenRecorder()
