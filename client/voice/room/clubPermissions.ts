import { computed, shallowRef } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { isUnanswered } from '@/client/core/http/onceOnline'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { type ClubAdminRoleInfo, ClubRole, getMyClubRole } from './clubRole'

type MemberTest = (member: RoomMemberView) => boolean

/** The user's rights, as far as they concern other members. */
export interface MemberPermissionContext {
  canManageChannel: boolean
  isSuperAdmin: boolean
  isClubAdmin: boolean
  canCsOrder: boolean
  isSelfMember: MemberTest
}

/** What the user is and may do in a club; nothing until `load` has answered. */
export function useClubAdminRole(clubId: () => number) {
  const loaded = shallowRef<{ clubId: number; role?: ClubAdminRoleInfo }>()
  const latest = latestOnly()

  /** Never fails. Without an answer a known role stays, and with it what is open by its rights. */
  async function load(): Promise<void> {
    const id = clubId()
    const request = id ? getMyClubRole(id, { silent: true }) : Promise.resolve(undefined)
    const reading = request.then((role) => ({ clubId: id, role }))
    const answer = await latest(reading, load).catch((failure) =>
      isUnanswered(failure) ? undefined : { clubId: id },
    )
    if (answer) loaded.value = answer
  }

  /** Rights in one club are none in the next. */
  const clubAdminRole = computed(() =>
    loaded.value?.clubId === clubId() ? loaded.value.role : undefined,
  )
  const may = (right: 'manage_channel' | 'manage_role' | 'cs_order') =>
    computed(() => clubAdminRole.value?.permissions?.[right] === true)
  const is = (...roles: number[]) =>
    computed(() => roles.includes(Number(clubAdminRole.value?.role)))

  const canManageChannel = may('manage_channel')
  const canCsOrder = may('cs_order')
  const isSuperAdmin = is(ClubRole.SUPER_ADMIN)
  const isClubAdmin = is(ClubRole.ADMIN)

  return {
    clubAdminRole,
    canManageChannel,
    canManageRole: may('manage_role'),
    canCsOrder,
    canViewOrderManage: is(ClubRole.SUPER_ADMIN, ClubRole.ADMIN, ClubRole.CUSTOMER_SERVICE),
    isSuperAdmin,
    isCustomerService: is(ClubRole.CUSTOMER_SERVICE),
    load,
    memberPermissionContext: (isSelfMember: MemberTest): MemberPermissionContext => ({
      canManageChannel: canManageChannel.value,
      isSuperAdmin: isSuperAdmin.value,
      isClubAdmin: isClubAdmin.value,
      canCsOrder: canCsOrder.value,
      isSelfMember,
    }),
  }
}

/** What the user may do with a member of the club; follows the role. */
export function useMemberPermissions(
  { memberPermissionContext }: Pick<ReturnType<typeof useClubAdminRole>, 'memberPermissionContext'>,
  isSelfMember: MemberTest,
) {
  const isOther: MemberTest = (member) => !isSelfMember(member)
  const isManageable: MemberTest = (member) =>
    isOther(member) && member.roleLevel !== ClubRole.SUPER_ADMIN
  const may =
    (isAllowed: (user: MemberPermissionContext) => boolean, suits = isManageable): MemberTest =>
    (member) =>
      isAllowed(memberPermissionContext(isSelfMember)) && suits(member)

  const canManageChannelMember = may((user) => user.canManageChannel)
  return {
    canManageChannelMember,
    canSetRoomAdminMember: may((user) => user.isSuperAdmin),
    canSetCustomerServiceMember: may((user) => user.isSuperAdmin || user.isClubAdmin),
    canCsOrderForMember: may((user) => user.canCsOrder, isOther),
    canInviteMemberToMic: (member: RoomMemberView) =>
      !member.onMic && canManageChannelMember(member),
    canKickMemberFromMic: (member: RoomMemberView) =>
      member.onMic === true && canManageChannelMember(member),
  }
}
