import defaultAvatarUrl from '@/resources/images/common/default-avatar.png'
import defaultCoverUrl from '@/resources/images/common/default-cover.png'
import diamondIcon from '@/resources/images/common/icon-diamond.png'
import appLogoUrl from '@/resources/images/common/logo.png'

export { appLogoUrl, defaultAvatarUrl, defaultCoverUrl, diamondIcon }

export const resolveAvatarUrl = (address?: string | null): string =>
  address?.trim() || defaultAvatarUrl

const previewStyle = 'x-oss-process=style/preview'

/** The address of a smaller copy, as the platform's picture store makes it. */
export const withPreviewStyle = (address: string): string =>
  !address || address.includes(previewStyle)
    ? address
    : `${address}${address.includes('?') ? '&' : '?'}${previewStyle}`
