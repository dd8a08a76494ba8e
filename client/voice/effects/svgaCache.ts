import { pending } from '@/client/core/pending'

/** Fetches an animation that will soon be played. */
export const prefetchSvga = pending((_url: string): void => {})

export const clearSvgaCache = pending((): void => {})
