import { until } from '@vueuse/core'
import { kickRoomMember } from '@/client/core/api/voice'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { identityKeysOf, matchesIdentity } from '@/client/core/im/roomIdentity'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { belongsToOrder } from './orderRoles'
import type { OrderRoom } from './useOrderRoom'

/** Lets those who run an order's room put guests out of it. */
export function useOrderKick(room: OrderRoom) {
  const { roomId, order, roles, members, isSelf, loadMembers, membersLoading } = room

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
      // The kick's own signal may have had them read once more.
      await until(membersLoading).toBe(false)
      const keys = identityKeysOf(member)
      const isListed = members.value.some((one) => matchesIdentity(one, keys))
      if (isListed) showToast('踢出指令已发送，等待成员状态同步', 'info')
      else showToast('已踢出房间', 'success')
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '踢出房间失败'), 'error')
    }
  }

  return { canKick, kick }
}
