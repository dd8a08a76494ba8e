import { customSignalOf } from '@/client/core/im/customMessage'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'

/** Members on a seat tell the others whether they can be heard and can hear. */
export interface VoiceSeatAudioSignal {
  mic: boolean
  speaker: boolean
  /** The member has just sat down or stood up. */
  seat?: 'join' | 'leave'
  uid?: string
  /** Says nothing of the member, who only listens and asks how those on a seat can be heard. */
  asks: boolean
}

export function parseVoiceSeatAudio(
  message: NormalizedImMessage,
): VoiceSeatAudioSignal | undefined {
  const signal = customSignalOf(message, 'voice_seat_audio')
  if (!signal) return
  const { mic, speaker, seat, uid } = signal
  return {
    mic: mic !== false,
    speaker: speaker !== false,
    seat: seat === 'join' || seat === 'leave' ? seat : undefined,
    uid: typeof uid === 'string' ? uid : undefined,
    asks: (mic ?? seat) === undefined,
  }
}
