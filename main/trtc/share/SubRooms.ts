import { TrtcRole, TrtcScene } from '@/shared/ipc/TrtcIpc'
import type { MediaEngine } from '../mediaEngine'
import type { SdkInstance } from '../sdk/contract'
import { ScreenShareSubCloud, type SubRoomEntry, type SubRoomRole } from './ScreenShareSubCloud'

/** Comes from the platform with a room; without it the main room's credential counts. */
export interface SubRoomCredential {
  userSig?: string
  sdkAppId?: number
}

const roles = { publisher: TrtcRole.ANCHOR, viewer: TrtcRole.AUDIENCE }

/** The rooms beside the main one: that of the user's own share, and that of the share he watches. */
export class SubRooms {
  readonly publisher: ScreenShareSubCloud
  readonly viewer: ScreenShareSubCloud
  /** The sharer whom the viewer watches. */
  subViewTargetUserId: string | null = null

  constructor(private readonly engine: MediaEngine) {
    this.publisher = new ScreenShareSubCloud('publisher', () => engine.createCloud())
    this.viewer = new ScreenShareSubCloud('viewer', () => engine.createCloud())
  }

  /** The publisher may stay in its room after a stop, for the next start. */
  get publishingInSubRoom(): boolean {
    return this.publisher.active
  }

  /** Captures the screen, and the camera beside it. */
  get screenShareCaptureCloud(): SdkInstance | null {
    return this.publisher.instance ?? this.engine.cloud
  }

  async enterScreenShareSubRoom(
    role: SubRoomRole,
    subRoomId: string,
    { userSig, sdkAppId }: SubRoomCredential,
  ): Promise<SubRoomEntry> {
    const { lastAuth } = this.engine
    if (!lastAuth && !userSig) {
      return { ok: false, error: 'TRTC 凭据未初始化，无法进入屏享子房间' }
    }
    return this[role].enter({
      sdkAppId: sdkAppId ?? lastAuth?.sdkAppId ?? 0,
      userId: lastAuth?.userId ?? '',
      userSig: userSig ?? lastAuth?.userSig ?? '',
      roomId: 0,
      strRoomId: subRoomId,
      role: roles[role],
      scene: TrtcScene.VOICE_CHAT_ROOM,
    })
  }
}
