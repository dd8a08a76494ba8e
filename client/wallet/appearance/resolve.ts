import { readFirstText, readObject, readPlainText, readText } from '@/client/core/api/readers'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { normalizeCssColor } from './cssColor'
import type { CatalogItem } from './records'

/**
 * From what a member's record says to the pictures that show it. What has no value is left out, so
 * that a result can be spread over a record without wiping a good address.
 */

export type Catalog = readonly CatalogItem[] | ReadonlyMap<string, CatalogItem>

const findItem = (catalog: Catalog, id: string) =>
  'get' in catalog ? catalog.get(id) : catalog.find(({ catalogId }) => catalogId === id)

/** Looks at the path only: a query may name another file. */
const fileOf = (...types: string[]) => new RegExp(`^[^?#]*\\.(${types.join('|')})([?#]|$)`, 'i')

const pictureTypes = ['avif', 'gif', 'jpg', 'jpeg', 'png', 'webp']
const picture = fileOf(...pictureTypes)
const svga = fileOf('svga')
const noAnimation = fileOf(...pictureTypes, 'json', 'pag')

export interface PreviewUrls {
  staticUrl?: string
  animatedUrl?: string
  /** Also true for a package that holds no picture to show here. */
  hasConfiguredAsset: boolean
}

export function catalogItemPreviewUrls(
  item: Pick<CatalogItem, 'previewUrl' | 'previewAnimUrl' | 'packageUrl' | 'iconUrl'>,
): PreviewUrls {
  const packageUrl = readText(item.packageUrl)
  const packagePicture = packageUrl && picture.test(packageUrl) ? packageUrl : undefined
  const staticUrl = readFirstText(item.previewUrl, item.iconUrl, packagePicture)
  const animatedUrl = readText(item.previewAnimUrl)
  const hasConfiguredAsset = Boolean(staticUrl || animatedUrl || packageUrl)
  return withoutAbsent({ staticUrl, animatedUrl, hasConfiguredAsset })
}

export interface AvatarFrameAsset {
  catalogId?: string
  staticUrl?: string
  animatedUrl?: string
}

/** What a member's record may say of the frame, besides the server's own `appearance`. */
interface AvatarFrameSource {
  avatarFrameStatic?: string | null
  avatarFrameAnimated?: string | null
  avatarFrameId?: string | null
  appearance?: unknown
}

/** Addresses in the record win over the catalogue. */
export function resolveAvatarFrame(member: AvatarFrameSource, catalog: Catalog): AvatarFrameAsset {
  const worn = readObject(member.appearance) ?? {}
  const staticUrl = readFirstText(
    member.avatarFrameStatic,
    worn.avatar_frame_static,
    worn.avatarFrameStatic,
  )
  const animatedUrl = readFirstText(
    member.avatarFrameAnimated,
    worn.avatar_frame_animated,
    worn.avatarFrameAnimated,
  )
  const catalogId = [member.avatarFrameId, worn.avatar_frame_id, worn.avatarFrameId]
    .map(readPlainText)
    .find(Boolean)
  if (staticUrl || animatedUrl || !catalogId) {
    return withoutAbsent({ catalogId, staticUrl, animatedUrl })
  }
  const item = findItem(catalog, catalogId)
  if (!item) return { catalogId }
  const { hasConfiguredAsset, ...urls } = catalogItemPreviewUrls(item)
  return { catalogId, ...urls }
}

export const compactAvatarFrameUrls = (
  record: AvatarFrameSource,
): { avatarFrameStatic?: string; avatarFrameAnimated?: string } =>
  withoutAbsent({
    avatarFrameStatic: readText(record.avatarFrameStatic),
    avatarFrameAnimated: readText(record.avatarFrameAnimated),
  })

export const withCompactAvatarFrame = <Member extends AvatarFrameSource>(
  member: Member,
): Member => ({ ...member, ...compactAvatarFrameUrls(member) })

export interface ChatBubbleAsset {
  catalogId?: string
  left?: string
  right?: string
  textColor?: string
  hasAsset: boolean
}

export function resolveChatBubbleAsset(
  bubbleId: string | null | undefined,
  catalog: Catalog,
): ChatBubbleAsset {
  const catalogId = readText(bubbleId)
  if (!catalogId) return { hasAsset: false }
  const assets = findItem(catalog, catalogId)?.packageAssets
  const left = readText(assets?.left)
  const right = readText(assets?.right)
  const textColor = normalizeCssColor(assets?.textColor)
  return withoutAbsent({ catalogId, left, right, textColor, hasAsset: Boolean(left || right) })
}

/** The right picture is for the user's own messages, where these stand on the right. */
export const pickChatBubbleImage = (
  { left, right }: ChatBubbleAsset,
  { self, alignBySender }: { self?: boolean; alignBySender?: boolean },
): string | undefined => (self && alignBySender ? (right ?? left) : (left ?? right))

/** The animation of an entrance effect or a vehicle; the other kinds of file can't be played. */
export function pickSvgaUrl(
  item: Pick<CatalogItem, 'packageUrl' | 'previewAnimUrl' | 'previewUrl'> | null | undefined,
): string | undefined {
  const urls = [item?.packageUrl, item?.previewAnimUrl, item?.previewUrl].map(readText)
  return (
    urls.find((url) => url && svga.test(url)) ?? urls.find((url) => url && !noAnimation.test(url))
  )
}
