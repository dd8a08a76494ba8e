import { computed, ref, shallowRef } from 'vue'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { setClubMemberRole } from '../channelApi'
import type { MemberCapabilities } from '../types'

/** 2 administrator, 4 customer service, 0 neither any more. */
type GivenRole = 0 | 2 | 4

interface RoleDialogOptions {
  getClubId: () => number
  memberCapabilities: (member: RoomMemberView) => MemberCapabilities
  refreshRoles: () => Promise<void>
}

/** Gives a member a role in the club, or takes it away. */
export function useRoleDialog({ getClubId, memberCapabilities, refreshRoles }: RoleDialogOptions) {
  const roleDialogOpen = ref(false)
  const roleSubmitting = ref(false)
  const roleError = ref('')
  const roleTarget = shallowRef<RoomMemberView>()
  const roleTargetRole = ref<GivenRole>(0)
  const roleRemark = ref('')

  function mayGive(role: GivenRole, member: RoomMemberView): boolean {
    const { manageRole, setCustomerService } = memberCapabilities(member)
    return (manageRole && role !== 4) || (setCustomerService && role !== 2)
  }

  const mayGiveRole = computed(
    () => roleTarget.value !== undefined && mayGive(roleTargetRole.value, roleTarget.value),
  )

  function openRoleDialog(member: RoomMemberView, role: GivenRole): void {
    if (!mayGive(role, member)) return
    roleTarget.value = member
    roleTargetRole.value = role
    roleRemark.value = ''
    roleError.value = ''
    roleDialogOpen.value = true
  }

  async function submitMemberRole(): Promise<void> {
    const [member, role, club_id] = [roleTarget.value, roleTargetRole.value, getClubId()]
    if (!member || !club_id || roleSubmitting.value || !mayGiveRole.value) return
    roleError.value = ''
    roleSubmitting.value = true
    try {
      const target_uid = Number(member.uid ?? member.id)
      const remark = roleRemark.value.trim()
      await setClubMemberRole({ club_id, target_uid, role, remark }, { silent: true })
      roleDialogOpen.value = false
      showToast('成员角色已更新', 'success')
      void refreshRoles()
    } catch (failure) {
      roleError.value = getRequestErrorMessage(failure, '设置角色失败')
    } finally {
      roleSubmitting.value = false
    }
  }

  return {
    mayGiveRole,
    roleDialogOpen,
    roleSubmitting,
    roleError,
    roleTarget,
    roleTargetRole,
    roleRemark,
    openRoleDialog,
    submitMemberRole,
  }
}
