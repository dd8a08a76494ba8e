import { pending } from '@/client/core/pending'

/**
 * Seats the user in a room that seats everybody, as soon as they have entered. Answers whether they
 * sit; fails when the server refuses.
 */
export const autoMicUp = pending(async (_roomId: number): Promise<boolean> => false)
