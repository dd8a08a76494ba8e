import type { ImCredential } from './vocabulary'

/** A signature that ends within this many seconds is renewed. */
const renewalMargin = 300

export const isSignatureFresh = (
  { expire_at }: Pick<ImCredential, 'expire_at'>,
  margin = renewalMargin,
): boolean => !expire_at || expire_at > Math.floor(Date.now() / 1000) + margin
