import { sendGroupCustomMessage } from '@/client/core/im/client'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { VoiceSeatAudioSignal } from '@/client/im/signals/seatAudio'

const type = 'voice_seat_audio'

/** Whether the user can be heard and can hear, for everybody in the room. Never fails. */
export function tellSeatAudio(
  imGroupId: string,
  seat?: VoiceSeatAudioSignal['seat'],
): Promise<void> {
  const { micEnabled: mic, speakerEnabled: speaker } = usePreferences().preferences.voice
  return send(imGroupId, { type, mic, speaker, ...(seat && { seat }) })
}

/** For whoever comes to listen: those on a seat say then how they can be heard. Never fails. */
export const askSeatAudio = (imGroupId: string): Promise<void> => send(imGroupId, { type })

const send = (imGroupId: string, signal: object) =>
  sendGroupCustomMessage(imGroupId, JSON.stringify(signal), true).catch(() => undefined)
