import { pending } from '@/client/core/pending'

export const isScreenShareActive = pending(async (): Promise<boolean> => false)
export const stopScreenShareForLeave = pending(
  async (_options?: { stopCapture?: boolean }): Promise<void> => {},
)
