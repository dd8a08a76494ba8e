import { storeToRefs } from 'pinia'
import type { Ref } from 'vue'
import {
  type AcceptOrderHallHandlers,
  type AcceptOrderHallOwner,
  useHallStore,
} from '@/client/core/hall/state'
import { pending } from '@/client/core/pending'

/** The page's one membership in a hall, shared by its owners. */
export interface AcceptOrderHall {
  activeGroupId: Readonly<Ref<string>>
  activeClubId: Readonly<Ref<number>>
  joining: Readonly<Ref<boolean>>
  joinError: Readonly<Ref<string | null>>
  hallConnectionState: Readonly<Ref<'idle' | 'online' | 'degraded'>>
  isJoined: () => boolean
  /** Fails with an error whose text can be shown; the owner is dropped then. */
  joinAcceptOrderRoom: (
    clubId: number,
    owner: AcceptOrderHallOwner,
    handlers: AcceptOrderHallHandlers,
  ) => Promise<void>
  /** The last owner to go leaves the hall, and waits for that. */
  unregisterAcceptOrderHandlers: (owner: AcceptOrderHallOwner) => Promise<void>
  rejoinAcceptOrderGroupIfActive: () => Promise<void>
  /** Drops every owner; the reason goes into the log. */
  leaveAcceptOrderRoom: (reason?: string) => Promise<void>
  /** Renews the membership, at most once a minute. */
  verifyAcceptOrderMembership: () => Promise<void>
  /** Lets a hall that gave up reconnecting try again. */
  resetMembershipRecovery: () => void
  /** Answers the function that ends the subscription. */
  onMembershipRecovered: (listener: () => void) => () => void
}

const notJoined = pending(async () => {})

export const useAcceptOrderHall = (): AcceptOrderHall => ({
  ...storeToRefs(useHallStore()),
  isJoined: () => useHallStore().activeGroupId !== '',
  joinAcceptOrderRoom: notJoined,
  unregisterAcceptOrderHandlers: notJoined,
  rejoinAcceptOrderGroupIfActive: notJoined,
  leaveAcceptOrderRoom: notJoined,
  verifyAcceptOrderMembership: notJoined,
  resetMembershipRecovery: () => {},
  onMembershipRecovered: () => () => {},
})
