import { pending } from '@/client/core/pending'

export const leaveCurrentVoiceRoom = pending(async (): Promise<void> => {})
