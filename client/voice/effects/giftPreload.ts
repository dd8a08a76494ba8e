import type { RequestOptions } from '@/client/core/http/request'
import { pending } from '@/client/core/pending'

export const preloadGiftEffectAssets = pending(
  async (_options?: RequestOptions): Promise<void> => {},
)
