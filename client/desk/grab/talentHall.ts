import { pending } from '@/client/core/pending'

export const startTalentHallWatcher = pending((): void => {})
