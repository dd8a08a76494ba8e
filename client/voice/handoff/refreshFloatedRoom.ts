import { getMicState, getVoiceRoomMembers } from '@/client/core/api/voice'
import { latestOnly } from '@/client/core/http/latestOnly'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { withRetries } from '@/client/core/session/keepTrying'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { overlayMicState, toRoomMemberView } from '../members/memberViews'
import { applyMicState } from '../session/micState'
import { syncRoomAudio } from '../session/roomAudio'
import { pushFloatingVoiceMembers } from './floatingMembers'

const latest = latestOnly()

/**
 * Reads who is in a room that floats, and who sits. What is read too late changes nothing: the user
 * may sit in another room by then.
 */
async function readRoom(roomId: number, isKept: () => boolean): Promise<void> {
  if (!isKept()) return
  const room = { room_id: roomId }
  const read = await latest(
    Promise.all([getVoiceRoomMembers(room, { silent: true }), getMicState(room, { silent: true })]),
  )
  if (!read || !isKept()) return
  const [{ list }, answered] = read
  const micState = applyMicState(answered)
  await syncRoomAudio(micState)
  const catalog = useAppearanceStore().publishedItemMap
  const members = list.map((member) => toRoomMemberView(member, catalog))
  await pushFloatingVoiceMembers(roomId, overlayMicState(members, micState, catalog))
}

/** Until the seats are read, the user may be on air without one. */
export const refreshFloatedRoom = withRetries(
  readRoom,
  (_, isKept) => isKept(),
  failureWarner(createLogger('语音浮窗IM'))('浮窗成员刷新失败'),
)
