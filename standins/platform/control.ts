import type { MessagingHub } from './messaging/hub'
import { readyAccounts } from './seed/people'
import { seedWorld } from './seed/world'
import { issueToken } from './session'
import { type BrokenCall, type Captcha, emptyStage, type OfferedUpdate, type Stage } from './stage'
import type { World } from './world'

/** The operations of the control port; tests in the same process call them directly. */
export function createControl(world: World, stage: Stage, hub: MessagingHub) {
  return {
    /** Messaging: writes as the platform, ends or cuts a client's line, fails its next call. */
    post: hub.post,
    kick: hub.kick,
    disconnect: hub.disconnect,
    failNextMessage: hub.failNext,

    /** Later rules wait until the earlier ones for the same path are used up. */
    break: (call: BrokenCall) => {
      stage.broken.push(call)
    },
    mend: () => {
      stage.broken = []
    },
    captcha: (captcha: Partial<Captcha>) => {
      Object.assign(stage.captcha, captcha)
    },
    update: (offer: Partial<OfferedUpdate>) => {
      Object.assign(stage.update, offer)
    },
    storage: ({ refuses }: { refuses: boolean }) => {
      stage.storageRefuses = refuses
    },
    /** The calls of a path so far, or all of them. */
    received: ({ path }: { path?: string } = {}) =>
      stage.received.filter((call) => path === undefined || call.path === path),
    accounts: () => readyAccounts(world),
    /** A token as a sign-in would give it. */
    signIn: ({ uid }: { uid: number }) => ({ token: issueToken(world, uid) }),
    /** Ends every session of a user, or of all users. */
    revoke: ({ uid }: { uid?: number } = {}) => {
      for (const [owner, account] of world.accounts) {
        if (uid === undefined || uid === owner) account.session_round++
      }
    },
    reset: () => {
      Object.assign(stage, emptyStage())
      // The world keeps its identity, since others hold on to it.
      Object.assign(world, seedWorld(world.origin))
      hub.reset()
    },
  }
}

export type Control = ReturnType<typeof createControl>
