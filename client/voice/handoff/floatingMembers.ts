import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { type FloatingMember, mostFloatingMembers } from '@/shared/ipc/floatingPayload'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { getActiveVoiceSession, setFloatingMembers } from '../session/state'

type Source = Omit<RoomMemberView, 'avatar' | 'presence'> & { avatar?: string }

/**
 * A room's members for the floating window, which shows who sits on a seat. The desktop process
 * refuses longer lists, and a refused room can't float: those who sit go first.
 */
export const toFloatingMembers = (members: readonly Source[]): FloatingMember[] =>
  members
    .toSorted((one, other) => Number(other.onMic ?? false) - Number(one.onMic ?? false))
    .slice(0, mostFloatingMembers)
    .map((member) =>
      withoutAbsent({
        id: member.id,
        uid: member.uid,
        customId: member.customId,
        imUid: member.imUid,
        imUserId: member.imUserId,
        userId: member.userId,
        ownerUid: member.ownerUid,
        name: member.name,
        avatar: member.avatar,
        role: member.role,
        roleLevel: member.roleLevel,
        onMic: member.onMic,
        micPosition: member.micPosition,
        isDev: member.isDev,
      }),
    )

/** Shows a room's members in the floating window, unless the user has gone to another room. */
export async function pushFloatingVoiceMembers(
  roomId: number,
  views: readonly RoomMemberView[],
): Promise<void> {
  if (getActiveVoiceSession()?.target.roomId !== roomId) return
  const members = toFloatingMembers(views)
  setFloatingMembers(members)
  await getAppBridge()
    ?.floating.pushMembers({ roomId, members })
    .catch(() => undefined)
}
