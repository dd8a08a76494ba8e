import type { ScreenPackageInfo } from './api/records'

const free = { label: '免费版', badgeClass: 'bg-fill text-muted', dotClass: 'bg-faint' }
const tiers = new Map([
  [2, { label: '标准版', badgeClass: 'bg-info-soft text-info', dotClass: 'bg-info' }],
  [3, { label: '高级版', badgeClass: 'bg-rose/12 text-rose', dotClass: 'bg-rose' }],
])

/** How a screen-share package of this type is marked. */
export const packageTierStyle = (type?: number | null) => tiers.get(type ?? 1) ?? free

/** Its name as the platform sells it; without a type that of the user's own package. */
export function packageDisplayName(type?: number | null, info?: ScreenPackageInfo | null): string {
  const shown = type ?? info?.package_type
  const own = info?.package_type === shown ? info?.package_name : ''
  const plan = info?.packages.find(({ package_type }) => package_type === shown)
  return own || plan?.package_name || packageTierStyle(shown).label
}
