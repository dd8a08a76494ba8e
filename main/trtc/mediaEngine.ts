import type { TrtcCloud } from 'trtc-sdk'
import type { SerialQueue } from '@/shared/utils/serialQueue'

/** What the parts of the engine share: one instance of the SDK, one room, one queue. */
export interface MediaEngine {
  /** Made on demand, since devices are chosen and tested before any room. */
  cloud(): TrtcCloud
  isInRoom(): boolean
  /** The room was entered as a developer. */
  isDevRoom(): boolean
  /** Rooms, devices and recordings take turns. */
  enqueue: SerialQueue
}
