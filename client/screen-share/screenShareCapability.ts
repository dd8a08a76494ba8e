import type { ScreenShareSettings } from '@/shared/ipc/TrtcIpc'
import type { ScreenShareFps, ScreenShareResolution } from '@/shared/trtc/screenShareQuality'
import type { ScreenPackageInfo } from './api/records'

type Package = ScreenPackageInfo | null

/** What is offered; of the engine's resolutions "4k" is none of them. */
export const SCREEN_SHARE_RESOLUTION_OPTIONS = [
  { value: '720p', title: '标清', subtitle: '720P' },
  { value: '1080p', title: '高清', subtitle: '1080P' },
  { value: '1440p', title: '超清', subtitle: '2K' },
] as const satisfies { value: ScreenShareResolution; title: string; subtitle: string }[]

export const SCREEN_SHARE_FPS_OPTIONS = [
  { value: 15, label: '15 帧', hint: '省流' },
  { value: 30, label: '30 帧', hint: '推荐' },
  { value: 60, label: '60 帧', hint: '高带宽' },
] as const satisfies { value: ScreenShareFps; label: string; hint: string }[]

export const SCREEN_SHARE_RESOLUTION_LABELS: Record<ScreenShareResolution, string> = {
  '720p': '标清 720P',
  '1080p': '高清 1080P',
  '1440p': '超清 2K',
  '4k': '原画 4K',
}

/** A choice that was kept from another time, as one of those that are offered. */
export const normalizeResolutionOption = (resolution: ScreenShareResolution) =>
  resolution === '4k' ? '1440p' : resolution

const free = { label: '免费版', badgeClass: 'bg-gray-500 text-white', dotClass: 'bg-gray-500' }
const tiers = new Map([
  [2, { label: '标准版', badgeClass: 'bg-[#6d5bb5] text-white', dotClass: 'bg-[#6d5bb5]' }],
  [3, { label: '高级版', badgeClass: 'bg-[#b93a72] text-white', dotClass: 'bg-[#b93a72]' }],
])

/** How a screen-share package of this type is marked. */
export const packageTierStyle = (type?: number | null) => tiers.get(type ?? 1) ?? free

/** Its name as the platform sells it; without a type that of the user's own package. */
export function packageDisplayName(type?: number | null, info?: Package): string {
  const shown = type ?? info?.package_type
  const own = info?.package_type === shown ? info?.package_name : ''
  const plan = info?.packages.find(({ package_type }) => package_type === shown)
  return own || plan?.package_name || packageTierStyle(shown).label
}

const ranks: Partial<Record<string, number>> = {
  '480p': 0,
  '720p': 1,
  '1080p': 2,
  '1440p': 3,
  '2k': 3,
  '4k': 4,
}
/** An unknown limit is above everything, and so is an unknown resolution. */
const resolutionRank = (text = '') => ranks[text.trim().toLowerCase()] ?? 99

/** The limits are those of a package's `capability`; without one everything is allowed. */
export const isResolutionAllowed = (resolution: string, limit?: string): boolean =>
  resolutionRank(resolution) <= resolutionRank(limit)

export const isFpsAllowed = (fps: number, limit = 0): boolean => limit <= 0 || fps <= limit

export const clampScreenShareResolution = (
  resolution: ScreenShareResolution,
  limit?: string,
): ScreenShareResolution =>
  isResolutionAllowed(resolution, limit)
    ? resolution
    : (SCREEN_SHARE_RESOLUTION_OPTIONS.findLast(({ value }) => isResolutionAllowed(value, limit))
        ?.value ?? '720p')

export const clampScreenShareFps = (fps: ScreenShareFps, limit?: number): ScreenShareFps =>
  isFpsAllowed(fps, limit)
    ? fps
    : (SCREEN_SHARE_FPS_OPTIONS.findLast(({ value }) => isFpsAllowed(value, limit))?.value ?? 15)

/** The quality that was chosen, or the best that the user's package allows. */
export const withinPackage = <Chosen extends Pick<ScreenShareSettings, 'resolution' | 'fps'>>(
  chosen: Chosen,
  info?: Package,
): Chosen => ({
  ...chosen,
  resolution: clampScreenShareResolution(chosen.resolution, info?.capability?.max_resolution),
  fps: clampScreenShareFps(chosen.fps, info?.capability?.max_fps),
})

/** The smallest package that allows it, or the one that most likely does. */
function requiredPackage(
  info: Package | undefined,
  isEnough: (plan: ScreenPackageInfo['packages'][number]) => boolean,
  isDemanding: boolean,
): number {
  const plans = info?.packages.toSorted((one, other) => one.package_type - other.package_type) ?? []
  return plans.find(isEnough)?.package_type ?? (plans.length > 0 || isDemanding ? 3 : 2)
}

export const requiredPackageForResolution = (resolution: string, info?: Package): number =>
  requiredPackage(
    info,
    ({ max_resolution }) => isResolutionAllowed(resolution, max_resolution),
    resolutionRank(resolution) >= resolutionRank('1440p'),
  )

export const requiredPackageForFps = (fps: number, info?: Package): number =>
  requiredPackage(info, ({ max_fps }) => isFpsAllowed(fps, max_fps), fps > 30)

/** What a better package would bring, and the button that leads there. */
export function screenShareUpsell(info?: Package): { text: string; action: string } {
  const type = info?.package_type ?? 1
  const [standard, premium] = [2, 3].map((one) => packageDisplayName(one, info))
  if (type >= 3) return { text: `当前${premium}已解锁全部画质档位`, action: '续费' }
  return type === 2
    ? { text: `升级${premium}，解锁原画与 60 帧`, action: '去升级' }
    : { text: `升级${standard}可分享更清晰的画面`, action: '购买屏幕分享会员' }
}

export const isQuotaExhausted = (quota?: ScreenPackageInfo['quota']): boolean =>
  quota ? quota.remain_times <= 0 : false
