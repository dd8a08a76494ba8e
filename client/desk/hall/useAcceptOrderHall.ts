import { storeToRefs } from 'pinia'
import { membership, useHallStore } from '@/client/core/hall/state'
import {
  joinAcceptOrderRoom,
  leaveAcceptOrderRoom,
  rejoinAcceptOrderGroupIfActive,
  unregisterAcceptOrderHandlers,
  verifyAcceptOrderMembership,
} from './hallMembership'

/** The page's one membership in a hall, shared by its owners. */
export const useAcceptOrderHall = () => ({
  ...storeToRefs(useHallStore()),
  isJoined: (): boolean => useHallStore().activeGroupId !== '',
  /** Fails with an error whose text can be shown, and is tried again until the owner goes. */
  joinAcceptOrderRoom,
  /** The last owner to go leaves the hall, and waits for that. */
  unregisterAcceptOrderHandlers,
  rejoinAcceptOrderGroupIfActive,
  /** Drops every owner; the reason goes into the log. */
  leaveAcceptOrderRoom,
  /** Renews the membership, at most once a minute. */
  verifyAcceptOrderMembership,
  /** Answers the function that ends the subscription. */
  onMembershipRecovered: (listener: () => void): (() => void) => {
    membership.recoveryListeners.add(listener)
    return () => membership.recoveryListeners.delete(listener)
  },
})
