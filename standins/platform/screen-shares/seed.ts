/*
 * Gives four accounts their share package and the number of shares they've used, skipping any uid
 * without an account.
 */
import type { World } from '../world'

const packages: [uid: number, share_package: number, shares_used: number][] = [
  [10001, 1, 4],
  [10002, 2, 37],
  [10005, 3, 112],
  [10006, 3, 0],
]

export function addSharePackages({ accounts }: World) {
  for (const [uid, share_package, shares_used] of packages) {
    const account = accounts.get(uid)
    if (account) Object.assign(account, { share_package, shares_used })
  }
}
