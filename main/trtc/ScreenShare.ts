import type { CommandResult } from '@/shared/ipc/AppIpc'
import type {
  ScreenCaptureSource,
  ScreenShareCommandResult,
  ScreenShareState,
  ScreenShareViewTarget,
} from '@/shared/ipc/TrtcIpc'
import { idleScreenShareState } from '@/shared/trtc/idleState'

const refusal = '当前 TRTC SDK 不支持屏幕分享'

/** Screens are neither captured nor watched yet: nothing is shared, and every wish to is refused. */
export class ScreenShare {
  getState(): ScreenShareState {
    return idleScreenShareState
  }

  getSources(): CommandResult & { sources: ScreenCaptureSource[] } {
    return { success: false, sources: [], error: '当前 TRTC SDK 不支持屏幕源枚举' }
  }

  start(): ScreenShareCommandResult {
    return { success: false, state: this.getState(), error: refusal }
  }

  update(): ScreenShareCommandResult {
    return this.start()
  }

  stop(): ScreenShareCommandResult {
    return { success: false, state: this.getState(), error: '当前不是你发起的屏幕共享' }
  }

  watch(target: ScreenShareViewTarget | null): CommandResult {
    return target ? { success: false, error: refusal } : { success: true }
  }

  setVolume(): CommandResult {
    return { success: false, error: refusal }
  }

  attachView(): never {
    throw new Error(refusal)
  }

  startCamera(): CommandResult {
    return { success: false, error: '当前 TRTC SDK 不支持摄像头采集' }
  }
}
