import { usePreferences } from '@/client/core/preferences/preferences'
import { throttled } from '@/client/core/time/throttled'
import { isSelfOnMic } from './micState'
import { getActiveVoiceSession } from './state'
import { tellSeatAudio } from './tellSeatAudio'

/**
 * For who has come later, and takes everybody on a seat for heard and hearing: whoever isn't both says so.
 * Into a full room somebody comes all the time, and one answer is for all who have asked meanwhile.
 */
export const answerSeatAudio = throttled(() => {
  const session = getActiveVoiceSession()
  const { micEnabled, speakerEnabled } = usePreferences().preferences.voice
  const isSeated = isSelfOnMic(session?.micState)
  if (session && isSeated && !(micEnabled && speakerEnabled)) {
    void tellSeatAudio(session.imGroupId)
  }
}, 2000)
