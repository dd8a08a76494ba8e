/**
 * Holds the size and bitrates of each screen share quality and turns a choice of resolution and
 * frame rate into one flat preset. The frame rates listed here key the bitrate tables, so a new
 * rate needs an entry in every profile before the code compiles. The largest preset, 4k at 60, is
 * computed once on loading.
 */
const screenShareFrameRates = [15, 30, 60] as const
export type ScreenShareFps = (typeof screenShareFrameRates)[number]

interface QualityProfile {
  /** The SDK's code of the resolution. */
  videoResolution: number
  width: number
  height: number
  experimental: boolean
  /** kbit/s for each frame rate. */
  rates: Record<ScreenShareFps, { bitrate: number; minBitrate: number }>
}

const rate = (bitrate: number, minBitrate: number) => ({ bitrate, minBitrate })

/**
 * The satisfies clause checks each profile but keeps the literal keys, from which the type of the
 * resolutions is derived.
 */
export const screenShareQualityProfiles = {
  '720p': {
    videoResolution: 112,
    width: 1280,
    height: 720,
    experimental: false,
    rates: { 15: rate(800, 600), 30: rate(2400, 1000), 60: rate(4000, 1600) },
  },
  '1080p': {
    videoResolution: 114,
    width: 1920,
    height: 1080,
    experimental: false,
    rates: { 15: rate(3000, 1200), 30: rate(4800, 2000), 60: rate(7000, 3000) },
  },
  '1440p': {
    videoResolution: 116,
    width: 2560,
    height: 1440,
    experimental: true,
    rates: { 15: rate(5500, 2500), 30: rate(8000, 4000), 60: rate(10000, 5000) },
  },
  // The SDK has no larger code than that of 1440p.
  '4k': {
    videoResolution: 116,
    width: 3840,
    height: 2160,
    experimental: true,
    rates: { 15: rate(10000, 5000), 30: rate(14000, 7000), 60: rate(20000, 10000) },
  },
} as const satisfies Record<string, QualityProfile>

export type ScreenShareResolution = keyof typeof screenShareQualityProfiles
export const screenShareResolutions = Object.keys(
  screenShareQualityProfiles,
) as ScreenShareResolution[]

export interface ScreenSharePreset {
  videoResolution: number
  width: number
  height: number
  fps: ScreenShareFps
  bitrate: number
  minBitrate: number
  experimental: boolean
}

/**
 * Takes unknown values; a text such as "30" fails, because includes compares without converting.
 */
export function isScreenShareFps(value: unknown): value is ScreenShareFps {
  return screenShareFrameRates.includes(value as ScreenShareFps)
}

/** Fallbacks of the large resolutions never run at 60. */
export const capExperimentalFps = (fps: ScreenShareFps): ScreenShareFps => (fps > 30 ? 30 : fps)

export function getScreenSharePreset(
  resolution: ScreenShareResolution,
  fps: ScreenShareFps,
): ScreenSharePreset {
  // The table of rates is split off and only the chosen entry is spread in: '1080p' at 30 gives
  // 1920 by 1080 with 4800 and 2000 kbit/s.
  const { rates, ...profile } = screenShareQualityProfiles[resolution]
  return { ...profile, fps, ...rates[fps] }
}

export const maxScreenSharePreset = getScreenSharePreset('4k', 60)
