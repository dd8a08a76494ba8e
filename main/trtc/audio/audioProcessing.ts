import type { VoicePreferences } from '@/shared/settings/preferencesSchema'

export interface AudioPipelineChoice {
  quality: VoicePreferences['audioQuality']
  /** Music in stereo with 48 kHz and 192 kbit/s. */
  use192: boolean
  /** The network's quality of service prefers clarity. */
  applyQosClear: boolean
}

/** The best pipeline is for rooms that were entered as a developer. */
export function resolveAudioPipeline(
  isDev: boolean,
  voice: Pick<VoicePreferences, 'audioQuality' | 'hqModeEnabled'>,
): AudioPipelineChoice {
  const isBest = isDev && voice.hqModeEnabled
  return {
    quality: isBest ? 'music' : voice.audioQuality,
    use192: isBest,
    applyQosClear: isBest,
  }
}

/** The SDK's codes of the three qualities. */
export const audioQualityCodes = { speech: 1, standard: 2, music: 3 } as const

export const clampPercent = (value: number): number => Math.min(100, Math.max(0, Math.round(value)))

/** Local audio starts anew when this changes. */
export const pipelineKeyOf = ({ use192 }: AudioPipelineChoice): string =>
  use192 ? 'music:192' : 'standard:0'

/** The SDK's codes: music, voice without noise, plain. */
export const audioSceneOf = ({ use192 }: AudioPipelineChoice, aiDenoise: boolean): number =>
  use192 ? 18 : aiDenoise ? 8 : 0
