import { pending } from '@/client/core/pending'

export const handleTrtcConnectionEvent = pending(
  (_event: { type: string; data?: unknown }): void => {},
)
