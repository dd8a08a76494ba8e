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
  if (changed) void attempt(useUserStore().refreshProfile(quiet), { failed: texts.failed })
  return changed
}

/** Ends when the form has been filled anew, which drops what is typed before. */
export async function saveProfile(changes: UserInfoChanges): Promise<void> {
  await updateUserInfo(changes, quiet)
  await useUserStore().refreshProfile(quiet)
}
