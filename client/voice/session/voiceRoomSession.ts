import { pending } from '@/client/core/pending'

interface LeaveOptions {
  skipLeaveMic?: boolean
  fast?: boolean
}

export const leaveVoiceRoom = pending(async (_options?: LeaveOptions): Promise<void> => {})
