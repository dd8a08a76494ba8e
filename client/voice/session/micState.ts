import type { MicSeatEntry, MicState } from '@/client/core/api/voiceRecords'
import { isSameImUser, isSameNumericUid } from '@/client/core/im/ids'
import { pending } from '@/client/core/pending'
import { useUserStore } from '@/client/core/stores/user'
import { getCurrentVoiceRoomSession } from './state'

/** Also for a room that has just been left: the user has ids of their own in each. */
export function isSelfMicEntry(
  { uid, im_user_id }: Pick<MicSeatEntry, 'uid' | 'im_user_id'>,
  session = getCurrentVoiceRoomSession(),
): boolean {
  if (isSameNumericUid(uid, useUserStore().profile?.uid)) return true
  const ownIds = [session?.joinResult.user_id, session?.roomInfo.user_id]
  return ownIds.some((own) => isSameImUser(im_user_id, own) || isSameImUser(uid, own))
}

/** The server's own word counts only while anybody sits at all. */
export function isSelfOnMic(
  state: MicState | null | undefined,
  session = getCurrentVoiceRoomSession(),
): boolean {
  if (!state?.on_mic.length) return false
  return (
    Number(state.self_on_mic) === 1 || state.on_mic.some((entry) => isSelfMicEntry(entry, session))
  )
}

/**
 * Puts what the server says of the seats into the session, and answers what holds: around the
 * user's own changes the server lags behind.
 */
export const applyMicState = pending((state: MicState): MicState => state)

/** The user has just stood up, whatever the server goes on saying. None without a voice room. */
export const applyOptimisticSelfOffMic = pending(
  (_state?: MicState): MicState | undefined => undefined,
)

/** The server's word about the user's seat counts again. */
export const clearOptimisticMicState = pending((): void => {})

/** How the room's screen reads the seats anew when those in the session have become doubtful. */
export const setMicGraceRefreshHandler = pending((_refresh: (() => void) | null): void => {})
