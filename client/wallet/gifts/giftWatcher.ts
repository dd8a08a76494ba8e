import { pending } from '@/client/core/pending'

export const startGiftSendWatcher = pending((): void => {})
