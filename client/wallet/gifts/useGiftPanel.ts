import { pending } from '@/client/core/pending'

export const setGiftRechargeHandler = pending((_handler: (() => void) | null): void => {})
