import { pending } from '@/client/core/pending'

/** The way into an audition room leads out of any other; false: the user stays there. */
export const confirmLeaveForAudition = pending(async (): Promise<boolean> => true)
