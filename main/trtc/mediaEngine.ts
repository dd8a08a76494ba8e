import type { TrtcState } from '@/shared/ipc/TrtcIpc'
import type { SerialQueue } from '@/shared/utils/serialQueue'
import type { SdkInstance } from './sdk/contract'

/** What the parts of the engine share: the main room, its SDK instance, one queue. */
export interface MediaEngine {
  /** The live record; it is replaced, never changed in place. */
  readonly state: TrtcState
  /** Who the user is to the SDK; kept after a logout, for the rooms of screen shares. */
  readonly lastAuth: Credential | null
  /** The room was entered as a developer. */
  readonly isDev: boolean
  /** The instance of the main room, if there is one. */
  readonly cloud: SdkInstance | null
  /** Made on demand, since devices are chosen and tested before any room. */
  ensureSettingsCloud(): SdkInstance
  /** A further instance, for a room beside the main one. */
  createCloud(): SdkInstance
  /** Throws "当前未进入 TRTC 房间" outside a room. */
  ensureInRoomCloud(): SdkInstance
  /** Rooms, devices and recordings take turns. */
  readonly enqueue: SerialQueue
  /** Sends a `TrtcEvent` to every window. */
  emitEvent(type: string, data: unknown): void
}

export interface Credential {
  sdkAppId: number
  userId: string
  userSig: string
  roomId: number
}
