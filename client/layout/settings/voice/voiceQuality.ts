import type { VoicePreferences } from '@/shared/settings/preferencesSchema'

export type VoiceQuality = VoicePreferences['audioQuality'] | 'hq'

export const voiceQualities: readonly {
  value: VoiceQuality
  label: string
  description: string
}[] = [
  { value: 'speech', label: '基础', description: 'TRTC 语音音质，带宽占用最低' },
  { value: 'standard', label: '标准', description: 'TRTC 默认音质，日常推荐' },
  { value: 'music', label: '高品质', description: 'TRTC 音乐音质，保留更多声音细节' },
  { value: 'hq', label: 'HQ 高音质', description: '高品质 + 192kbps 立体声 + HQ 音频场景' },
]

export const voiceQualityOf = ({ hqModeEnabled, audioQuality }: VoicePreferences): VoiceQuality =>
  hqModeEnabled ? 'hq' : audioQuality

export const settingsOfQuality = (quality: VoiceQuality) => ({
  hqModeEnabled: quality === 'hq',
  audioQuality: quality === 'hq' ? ('music' as const) : quality,
})
