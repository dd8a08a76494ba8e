import type { RouteLocationRaw } from 'vue-router'
import type { ClubInfo } from '@/client/core/api/club'
import { showToast } from '@/client/core/http/toast'
import { imUserIdOf } from '@/client/core/im/ids'
import { openMessageWindowFor, refuseOwnChat } from '@/client/core/im/messageWindow'
import { appRouter } from '@/client/core/router/appRouter'
import { openUserProfileCard } from '@/client/profile/card/useUserProfileCard'
import { useGlobalSearch } from '../state/useGlobalSearch'
import type { UserSearchItem } from './searchApi'

function leaveFor(page: RouteLocationRaw): void {
  useGlobalSearch().searchOpen = false
  void appRouter.push(page)
}

export const openClubHome = ({ id }: ClubInfo) =>
  leaveFor({ name: 'club-home', params: { clubId: String(id) } })

export function openTalentPage({ uid, club }: UserSearchItem) {
  if (!club) return showToast('暂无达人主页信息', 'info')
  const params = { clubId: String(club.id), userId: String(uid) }
  leaveFor({ name: 'club-talent-profile', params })
}

export const openProfileCard = ({ uid, nickname, avatar, club }: UserSearchItem) =>
  openUserProfileCard(
    { uid, name: nickname, avatar, role: club?.name ?? '' },
    {
      onClose(reason) {
        if (reason === 'navigate-talent-profile') useGlobalSearch().searchOpen = false
      },
    },
  )

export function openChat({ uid, nickname, avatar }: UserSearchItem) {
  if (refuseOwnChat({ uid })) return
  const im_user_id = imUserIdOf({ uid })
  if (!im_user_id) return showToast('无法打开会话：缺少用户信息', 'error')
  useGlobalSearch().searchOpen = false
  openMessageWindowFor({ kind: 'user', uid, im_user_id, name: nickname, avatar })
}
