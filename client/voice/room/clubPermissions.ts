import { computed, ref } from 'vue'
import { pending } from '@/client/core/pending'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import type { ClubAdminRoleInfo } from './clubRole'

type MemberTest = (member: RoomMemberView) => boolean

/** The user's rights, as far as they concern other members. */
export interface MemberPermissionContext {
  canManageChannel: boolean
  isSuperAdmin: boolean
  isClubAdmin: boolean
  canCsOrder: boolean
  isSelfMember: MemberTest
}

const no = computed(() => false)

/** What the user is and may do in a club; nothing until `load` has answered. */
export const useClubAdminRole = pending((_clubId: () => number) => ({
  clubAdminRole: ref<ClubAdminRoleInfo>(),
  canManageChannel: no,
  canManageRole: no,
  canCsOrder: no,
  canViewOrderManage: no,
  isSuperAdmin: no,
  isCustomerService: no,
  /** Never fails. */
  async load(): Promise<void> {},
  memberPermissionContext: (isSelfMember: MemberTest): MemberPermissionContext => ({
    canManageChannel: false,
    isSuperAdmin: false,
    isClubAdmin: false,
    canCsOrder: false,
    isSelfMember,
  }),
}))

const never: MemberTest = () => false

/** What the user may do with a member of the club; follows the role. */
export const useMemberPermissions = pending(
  (_role: ReturnType<typeof useClubAdminRole>, _isSelfMember: MemberTest) => ({
    canManageChannelMember: never,
    canSetRoomAdminMember: never,
    canSetCustomerServiceMember: never,
    canCsOrderForMember: never,
    canInviteMemberToMic: never,
    canKickMemberFromMic: never,
  }),
)
