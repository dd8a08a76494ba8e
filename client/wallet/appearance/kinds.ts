export const appearanceKindLabels = {
  avatarFrame: '头像框',
  chatBubble: '聊天气泡',
  entranceEffect: '进场特效',
  vehicle: '座驾',
}

export type AppearanceKind = keyof typeof appearanceKindLabels

/** The order of the backpack. */
export const appearanceKindOrder: readonly AppearanceKind[] = [
  'vehicle',
  'entranceEffect',
  'chatBubble',
  'avatarFrame',
]

export const normalizeAppearanceKind = (kind: unknown): AppearanceKind =>
  appearanceKindOrder.find((known) => known === kind) ?? 'avatarFrame'

const placeOf = (kind: unknown) => appearanceKindOrder.indexOf(normalizeAppearanceKind(kind))

export const sortByAppearanceKind = <Item extends { kind: string }>(
  items: readonly Item[],
): Item[] => items.toSorted((one, other) => placeOf(one.kind) - placeOf(other.kind))

export function expiryLabel(expireAt: string): string {
  const expiry = expireAt.trim()
  return expiry && expiry !== '永久' ? `有效期至 ${expiry}` : '永久'
}

export const durationDaysLabel = (days: number): string => (days > 0 ? `${days}天` : '永久')

const shopUserStates = new Map([
  ['purchasable', '可购买'],
  ['owned', '已拥有'],
  ['expired', '已过期'],
  ['locked', '暂不可购买'],
])

export const shopUserStateLabel = (state: string): string | undefined => shopUserStates.get(state)

export const firstUnlockedSku = <Sku extends { userState: string }>(
  skus: readonly Sku[],
): Sku | undefined => skus.find(({ userState }) => userState !== 'locked')
