/*
 * Looks up a user or an account by uid and throws a Refusal if there is none, so callers never
 * handle undefined.
 */
import { Refusal } from '../api/call'
import type { World } from '../world'

export function userOf({ users }: World, uid: number) {
  const user = users.get(uid)
  if (!user) throw new Refusal('用户不存在')
  return user
}

export function accountOf({ accounts }: World, uid: number) {
  const account = accounts.get(uid)
  if (!account) throw new Refusal('用户不存在')
  return account
}
