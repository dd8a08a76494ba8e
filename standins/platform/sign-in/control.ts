import { issueToken } from '../credentials'
import { readyAccounts } from '../people/seed'
import type { World } from '../world'

export const signInControl = (world: World) => ({
  accounts: () => readyAccounts(world),

  /** A token as a sign-in would give it. */
  signIn: ({ uid }: { uid: number }) => ({ token: issueToken(world, uid) }),

  /** Ends every session of a user, or of all users. */
  revoke: ({ uid }: { uid?: number } = {}) => {
    for (const [owner, account] of world.accounts) {
      if (uid === undefined || uid === owner) account.session_round++
    }
  },
})
