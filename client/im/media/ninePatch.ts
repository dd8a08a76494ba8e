import { pending } from '@/client/core/pending'

export const clearNinePatchCache = pending((): void => {})
