import { quitImGroup } from '@/client/core/im/client'
import { onVoiceRoomLeave } from '@/client/voice/session/voiceRoomSession'
import { haveAllArrived, isAnyLeaving } from '../chat/leavingMessages'

interface Holder {
  roomId: number
  /** Ends what the feed listens to. */
  silence: () => void
}

/**
 * The feed that holds each joined group of a voice room. A room that floats goes on without its
 * screen: its feed keeps the group, until a new screen takes it over or the room is left.
 */
const holders = new Map<string, Holder>()

/**
 * A feed takes its room's group; an older feed of the group falls silent, and the group stays
 * joined. Answers how to let go of it: whoever still holds the group quits it then.
 */
export function holdRoomGroup(groupId: string, holder: Holder): () => Promise<void> {
  holders.get(groupId)?.silence()
  holders.set(groupId, holder)
  return async () => {
    if (holders.get(groupId) === holder) await quit(groupId)
  }
}

/** For a feed whose room was left while it joined the group: the quitting may have come first. */
export async function quitUnlessHeld(groupId: string): Promise<void> {
  if (!holders.has(groupId)) await quit(groupId)
}

async function quit(groupId: string): Promise<void> {
  holders.delete(groupId)
  // Only members can write: what has been sent arrives first, and nobody waits for it.
  if (isAnyLeaving(groupId)) void haveAllArrived(groupId).then(() => quitUnlessHeld(groupId))
  else await quitImGroup(groupId).catch(() => undefined)
}

onVoiceRoomLeave(({ roomId }) => {
  for (const [groupId, holder] of holders) {
    if (holder.roomId !== roomId) continue
    holder.silence()
    void quit(groupId)
  }
})
