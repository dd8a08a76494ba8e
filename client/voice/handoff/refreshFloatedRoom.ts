import { getMicState, getVoiceRoomMembers } from '@/client/core/api/voice'
import { withRetries } from '@/client/core/http/keepTrying'
import { latestOnly } from '@/client/core/http/latestOnly'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { getClubChannels } from '../members/channels'
import { overlayMicState, toRoomMemberView } from '../members/memberViews'
import { applyMicState } from '../session/micState'
import { syncRoomAudio } from '../session/roomAudio'
import { getActiveVoiceSession, setVoiceRoomHostContext } from '../session/state'
import { pushFloatingVoiceMembers } from './floatingMembers'
import { isFloatingHostOpen, markFloatingHostOpen } from './floatingWindow'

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

/** A channel may be renamed while it floats, and no signal tells of it. Never fails. */
export async function refreshFloatedName(): Promise<void> {
  const { clubId, roomId } = getActiveVoiceSession()?.target ?? {}
  if (!clubId) return
  const groups = await getClubChannels(clubId, { silent: true }).catch(() => [])
  const channels = groups.flatMap((group) => group.channels)
  const title = channels.find((channel) => channel.roomId === roomId)?.name
  const session = getActiveVoiceSession()
  if (!title || session?.target.roomId !== roomId) return
  setVoiceRoomHostContext({ ...session?.hostContext, title })
  if (isFloatingHostOpen()) markFloatingHostOpen()
}
