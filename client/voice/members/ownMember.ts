import { resolveAvatarUrl } from '@/client/core/identity/pictures'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { useAppearanceStore } from '@/client/wallet/appearance/store'

/** For the user's own entry: the server learns later than the client what they have put on. */
export function wearOwnFrame<Member extends Partial<RoomMemberView>>(member: Member): Member {
  const { appearance, equippedAvatarFrame: frame } = useAppearanceStore()
  if (!appearance) return member
  return {
    ...member,
    avatarFrameStatic: frame?.staticUrl,
    avatarFrameAnimated: frame?.animatedUrl,
  }
}

/** What the client itself knows of the user as a member of a room. */
export function ownMember() {
  const user = useUserStore()
  const { uid, custom_id, nickname, avatar } = user.profile ?? {}
  const { chatBubbleId, entranceEffectId, vehicleId } =
    useAppearanceStore().appearance?.equipped ?? {}
  return wearOwnFrame({
    uid,
    customId: custom_id,
    name: nickname?.trim() || '我',
    avatar: resolveAvatarUrl(avatar),
    presence: 'online' as const,
    speaking: false,
    isDev: user.isDevelopment,
    memberLevel: user.levelInfo?.level || undefined,
    chatBubbleId: chatBubbleId || undefined,
    entranceEffectId: entranceEffectId || undefined,
    vehicleId: vehicleId || undefined,
  })
}
