import type { VoicePreferences } from '@/shared/settings/preferencesSchema'
import { userDataStore } from '../../store/UserDataStore'

/** Read anew each time: another window may have changed it. */
export const storedVoice = (): VoicePreferences => userDataStore.getPreferences().voice
