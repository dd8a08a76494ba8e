import { toFiniteNumber } from '@/client/core/api/readers'
import type { MicState } from '@/client/core/api/voiceRecords'
import { finderIn } from '@/client/core/im/roomIdentity'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { toRoomMemberView } from '@/client/voice/members/memberViews'
import type { Catalog } from '@/client/wallet/appearance/resolve'

/** Who sits, in the server's order; somebody may sit down before the member list names them. */
export const seatedMembers = (
  state: MicState | null,
  members: readonly RoomMemberView[],
  catalog: Catalog,
): RoomMemberView[] => {
  const find = finderIn(members)
  return (state?.on_mic ?? [])
    .filter(({ uid }) => uid !== '' && Number(uid) !== 0)
    .map((seat, index) => {
      const member =
        find(seat) ?? toRoomMemberView({ ...seat, role: seat.role ?? undefined }, catalog)
      return { ...member, onMic: true, micPosition: toFiniteNumber(seat.position, index + 1) }
    })
}
