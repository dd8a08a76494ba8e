import { pending } from '@/client/core/pending'

export const voiceRoomLeaveGuard = pending(async (): Promise<boolean> => true)
