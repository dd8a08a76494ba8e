import { pending, tellPending } from '@/client/core/pending'

export interface UserProfileCardPayload {
  uid: number
  name?: string
  avatar?: string
  imUserId?: string
  role?: string
}

export const openUserProfileCard = pending(
  (_user: UserProfileCardPayload, _onClose?: () => void): void => tellPending('个人名片'),
)
