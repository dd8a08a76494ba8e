import { showToast } from '@/client/core/http/toast'
import { memberImUserId, memberNumericUid } from '@/client/core/im/ids'
import { useMessageWindowLauncher } from '@/client/core/im/messageWindow'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { openUserProfileCard } from '@/client/profile/card/useUserProfileCard'
import { openUserReport } from '@/client/profile/report/useUserReport'

export function showMemberProfile(member: RoomMemberView, roomId: number): void {
  const uid = memberNumericUid(member)
  if (!uid) {
    showToast('无法识别用户资料', 'error')
    return
  }
  const { name, avatar, avatarFrameStatic, avatarFrameAnimated } = member
  openUserProfileCard({
    uid,
    name,
    avatar,
    avatarFrameStatic,
    avatarFrameAnimated,
    imUserId: memberImUserId(member),
    role: member.permissionLabel || member.role,
    roomId: roomId ? String(roomId) : undefined,
  })
}

export function writeToMember(member: RoomMemberView): void {
  const { imUserId, userId, name, avatar } = member
  const uid = memberNumericUid(member) ?? undefined
  const { openOrderChat } = useMessageWindowLauncher()
  openOrderChat({ kind: 'user', im_user_id: imUserId ?? userId, uid, name, avatar })
}

export function reportMember(member: RoomMemberView): void {
  const targetUid = memberNumericUid(member)
  if (targetUid) openUserReport({ targetUid, displayName: member.name })
  else showToast('无法识别举报用户', 'error')
}
