import { attempt } from '@/client/core/http/attempt'
import { useUserStore } from '@/client/core/stores/user'

/** Makes a change and says how it ended; then every screen shows the profile as it is now. */
export async function changeProfile(
  change: Promise<unknown>,
  texts: { done: string; failed: string },
): Promise<boolean> {
  const changed = await attempt(change, texts)
  if (changed) {
    void attempt(useUserStore().refreshProfile({ silent: true }), { failed: texts.failed })
  }
  return changed
}
