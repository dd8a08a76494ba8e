import type { RequestOptions } from '@/client/core/http/request'
import { pending } from '@/client/core/pending'

/** The user's own look. */
export const useAppearanceStore = pending(() => ({
  equippedAvatarFrame: undefined as { staticUrl?: string; animatedUrl?: string } | undefined,
  async refresh(_options?: RequestOptions): Promise<void> {},
  reset(): void {},
}))
