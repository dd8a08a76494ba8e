import { getMicState, getVoiceRoomMembers } from '@/client/core/api/voice'
import { latestOnly } from '@/client/core/http/latestOnly'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { overlayMicState, toRoomMemberView } from '../members/memberViews'
import { applyMicState } from '../session/micState'
import { syncRoomAudio } from '../session/roomAudio'
import { pushFloatingVoiceMembers } from './floatingMembers'

const latest = latestOnly()
const retryAfterMs = 5000
let retry: ReturnType<typeof setTimeout> | undefined

/**
 * Reads who is in a room that floats, and who sits. What is read too late changes nothing: the user
 * may sit in another room by then.
 */
export async function refreshFloatedRoom(roomId: number, isKept: () => boolean): Promise<void> {
  clearTimeout(retry)
  if (!isKept()) return
  const room = { room_id: roomId }
  const read = await latest(
    Promise.all([getVoiceRoomMembers(room, { silent: true }), getMicState(room, { silent: true })]),
  ).catch((failure: unknown) => {
    // Until the seats are read, the user may be on air without one.
    retry = setTimeout(
      () => refreshFloatedRoom(roomId, isKept).catch(() => undefined),
      retryAfterMs,
    )
    throw failure
  })
  if (!read || !isKept()) return
  const [{ list }, answered] = read
  const micState = applyMicState(answered)
  await syncRoomAudio(micState)
  const catalog = useAppearanceStore().publishedItemMap
  const members = list.map((member) => toRoomMemberView(member, catalog))
  await pushFloatingVoiceMembers(roomId, overlayMicState(members, micState, catalog))
}
