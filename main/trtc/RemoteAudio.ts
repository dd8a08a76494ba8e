import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { MediaEngine } from './mediaEngine'

/** Other people's voices. None is played yet, so there is nobody to mute. */
export class RemoteAudio {
  constructor(private readonly engine: MediaEngine) {}

  getAvailable(): { userIds: string[] } {
    return { userIds: [] }
  }

  mute(): CommandResult {
    return this.#refuse('TRTC 不支持远端静音控制')
  }

  setVolume(): CommandResult {
    return this.#refuse('TRTC 不支持远端音量控制')
  }

  #refuse(error: string): CommandResult {
    return { success: false, error: this.engine.isInRoom() ? error : '当前未进入 TRTC 房间' }
  }
}
