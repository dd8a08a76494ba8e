import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { type useClubAdminRole, useMemberPermissions } from '@/client/voice/room/clubPermissions'
import type { MemberCapabilities } from '../types'

export type ClubAdminRole = ReturnType<typeof useClubAdminRole>

/** Follows the user's role in the club. */
export function useMemberCapabilities(
  clubRole: ClubAdminRole,
  isSelf: (member: RoomMemberView) => boolean,
) {
  const may = useMemberPermissions(clubRole, isSelf)
  const movesMembers = () => clubRole.canManageChannel.value || clubRole.isCustomerService.value

  return (member: RoomMemberView): MemberCapabilities => {
    const self = isSelf(member)
    return {
      self,
      inviteToMic: may.canInviteMemberToMic(member),
      moveOffMic: may.canKickMemberFromMic(member),
      manageRole: may.canSetRoomAdminMember(member),
      kickFromRoom: may.canManageChannelMember(member),
      setCustomerService: may.canSetCustomerServiceMember(member),
      csPlaceOrder: may.canCsOrderForMember(member),
      moveToChannel: !self && movesMembers(),
    }
  }
}
