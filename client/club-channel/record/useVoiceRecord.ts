import { ref } from 'vue'
import { pending } from '@/client/core/pending'
import type { VoiceRecordStatus } from '@/shared/ipc/VoiceRecordIpc'

/** The recorder of the voice room's sound; all that show it share its status. */
export const useVoiceRecord = pending(() => ({
  status: ref<VoiceRecordStatus>({ recording: false }),
  /** The status follows the recorder from the first call on. */
  ensureSubscription(): void {},
}))
