import defaultAvatarUrl from '@/resources/images/common/default-avatar.png'
import defaultCoverUrl from '@/resources/images/common/default-cover.png'
import diamondIcon from '@/resources/images/common/icon-diamond.png'
import appLogoUrl from '@/resources/images/common/logo.png'

export { appLogoUrl, defaultAvatarUrl, defaultCoverUrl, diamondIcon }

export const resolveAvatarUrl = (address?: string | null): string =>
  address?.trim() || defaultAvatarUrl
