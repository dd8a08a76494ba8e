import { defineStore } from 'pinia'
import { readText } from '@/client/core/api/readers'
import { pendingQuestion } from '@/client/core/dialogs/pendingQuestion'
import { useAppearanceStore } from '@/client/wallet/appearance/store'

/** What the opener knows of the user; the card shows it until the profile is there. */
export interface UserProfileCardPayload {
  uid: number
  name?: string
  avatar?: string
  imUserId?: string
  role?: string
  avatarFrameStatic?: string
  avatarFrameAnimated?: string
  /** The room from which the card was opened; gifts count there. */
  roomId?: string
}

export type UserProfileCardCloseReason = 'dismiss' | 'navigate-talent-profile'

/** The payload is a new object at each opening. */
export const useUserProfileCard = defineStore('userProfileCard', () => {
  const { open, pendingConfirm, ...question } = pendingQuestion<
    UserProfileCardPayload,
    UserProfileCardCloseReason
  >({ declined: () => 'dismiss' })
  return { visible: open, payload: pendingConfirm, ...question }
})

/** `onClose` hears of exactly one close, also when another opening takes the card's place. */
export function openUserProfileCard(
  { uid, ...texts }: UserProfileCardPayload,
  { onClose }: { onClose?: (reason: UserProfileCardCloseReason) => void } = {},
): void {
  if (!Number.isFinite(uid) || uid <= 0) return
  const known = Object.entries(texts).map(([name, text]) => [name, readText(text)])
  void useUserProfileCard()
    .ask({ uid, ...Object.fromEntries(known) })
    .then(onClose)
  void useAppearanceStore().ensurePublishedCatalogFresh()
}

export const closeUserProfileCard = (reason: UserProfileCardCloseReason = 'dismiss'): void =>
  useUserProfileCard().answer(reason)
