import { getMicState } from '@/client/core/api/voice'
import type { MicState } from '@/client/core/api/voiceRecords'
import { delay } from '@/shared/utils/delay'
import { applyMicState, askForSeat, isSelfOnMic } from '../session/micState'
import { syncRoomAudio } from '../session/roomAudio'
import { getActiveVoiceSession } from '../session/state'

const rereads = 3
const rereadAfterMs = 300

/**
 * Seats the user in a room that seats everybody, as soon as they have entered. Answers whether they
 * sit; fails when the server refuses.
 */
export async function autoMicUp(roomId: number): Promise<boolean> {
  /** The user may have gone to another room, whose seats are its own. */
  const isThere = () => getActiveVoiceSession()?.target.roomId === roomId
  const isSeated = () => isThere() && isSelfOnMic(getActiveVoiceSession()?.micState)
  const show = async (state: MicState) => {
    if (isThere()) await syncRoomAudio(applyMicState(state))
  }
  if (isSeated()) return true

  let state = await askForSeat(roomId)
  for (let read = 0; read < rereads && isThere() && !isSelfOnMic(state); read++) {
    if (read) await delay(rereadAfterMs)
    state = await getMicState({ room_id: roomId }, { silent: true })
  }
  await show(state)
  return isSeated()
}
