import { pending } from '@/client/core/pending'

export const clearSvgaCache = pending((): void => {})
