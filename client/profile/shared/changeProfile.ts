import { attempt } from '@/client/core/http/attempt'
import { useUserStore } from '@/client/core/stores/user'
import { type UserInfoChanges, updateUserInfo } from '../basic/basicInfoApi'

const quiet = { silent: true }

/** Makes a change and says how it ended; then every screen shows the profile as it is now. */
export async function changeProfile(
  change: Promise<unknown>,
  texts: { done: string; failed: string },
): Promise<boolean> {
  const changed = await attempt(change, texts)
  if (changed) void showChange()
  return changed
}

export async function saveProfile(changes: UserInfoChanges): Promise<void> {
  await updateUserInfo(changes, quiet)
  await showChange()
}

/** The change has been made, whatever becomes of the reading. */
const showChange = () =>
  useUserStore()
    .refreshProfile(quiet)
    .catch(() => undefined)
