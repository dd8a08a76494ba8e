import { type MaybeRefOrGetter, shallowRef } from 'vue'
import { pending } from '@/client/core/pending'
import type { RoomMemberView } from '@/client/im/model/chatTypes'

interface RoomSpeakingOptions {
  /** All ids of the user; some may be missing. */
  selfMemberIds: MaybeRefOrGetter<readonly unknown[]>
  selfOnMic: MaybeRefOrGetter<boolean>
  micEnabled: MaybeRefOrGetter<boolean>
  /** The system's sound is shared, and counts as speaking. */
  systemLoopback: MaybeRefOrGetter<boolean>
}

/** Who in the room can be heard right now. Stops by itself with its screen. */
export const useRoomSpeaking = pending((_options: RoomSpeakingOptions) => ({
  start(): void {},
  stop(): void {},
  isMemberSpeaking: (_member: RoomMemberView): boolean => false,
  /** As `matchesIdentity` takes them. */
  speakingIdentitySet: shallowRef<ReadonlySet<string>>(new Set()),
}))
