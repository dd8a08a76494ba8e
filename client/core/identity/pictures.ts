import defaultAvatarUrl from '@/resources/images/common/default-avatar.svg'
import defaultCoverUrl from '@/resources/images/common/default-cover.svg'
import diamondIcon from '@/resources/images/common/icon-diamond.svg'
import appLogoUrl from '@/resources/images/common/logo.svg'

export { appLogoUrl, defaultAvatarUrl, defaultCoverUrl, diamondIcon }

export const resolveAvatarUrl = (address?: string | null): string =>
  address?.trim() || defaultAvatarUrl
