import { kickRoomMember } from '@/client/core/api/voice'
import { getRequestErrorMessage, showToast } from '@/client/core/http/request'
import { memberNumericUid } from '@/client/core/im/ids'
import { useMessageWindowLauncher } from '@/client/core/im/messageWindow'
import { identityKeysOf, matchesIdentity } from '@/client/core/im/roomIdentity'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { reportMember, showMemberProfile } from '@/client/voice/members/memberDialogs'
import { belongsToOrder } from './orderRoles'
import type { OrderRoom } from './useOrderRoom'

/** What the user does with the others in an order's room. */
export function useOrderMemberActions(room: OrderRoom) {
  const { roomId, order, roles, members, isSelf, loadMembers } = room
  const { openOrderChat } = useMessageWindowLauncher()

  const canKick = (member: RoomMemberView): boolean =>
    roles.value.isManager &&
    !isSelf(member) &&
    member.roleLevel === 3 &&
    !belongsToOrder(order.value, member.uid)

  async function kick(member: RoomMemberView): Promise<void> {
    if (!canKick(member)) return
    try {
      const target_uid = member.uid ?? member.id
      await kickRoomMember({ room_id: roomId, target_uid }, { silent: true })
      await loadMembers()
      const keys = identityKeysOf(member)
      const isListed = members.value.some((one) => matchesIdentity(one, keys))
      if (isListed) showToast('踢出指令已发送，等待成员状态同步', 'info')
      else showToast('已踢出房间', 'success')
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '踢出房间失败'), 'error')
    }
  }

  return {
    canKick,
    kick,
    writeTo({ imUserId, userId, name, avatar, ...ids }: RoomMemberView): void {
      const uid = memberNumericUid({ imUserId, userId, ...ids }) ?? undefined
      openOrderChat({ kind: 'user', im_user_id: imUserId ?? userId, uid, name, avatar })
    },
    showProfile: (member: RoomMemberView) => showMemberProfile(member, roomId),
    report: (member: RoomMemberView) => (isSelf(member) ? undefined : reportMember(member)),
  }
}
