import { pending } from '@/client/core/pending'
import type { CsOrderPayload, CsOrderSignalScope } from './csOrderSignals'

export interface CsOrderWatchOptions extends CsOrderSignalScope {
  /** The group to listen to; empty for none. */
  getImGroupId: () => string
  getSelfUid: () => number | null | undefined
  getSelfImUserId: () => string | null | undefined
}

/**
 * Answers what ends the watch. Handlers get what the server stands for, so they can show it and have
 * it paid: the word of an untrusted sender is checked with the order's own record before.
 */
type Watch<Handlers> = (options: CsOrderWatchOptions & Handlers) => () => void

/** Tells of orders that customer service placed and the signed-in customer has to confirm. */
export const watchCsOrderConfirm: Watch<{ onConfirm: (order: CsOrderPayload) => void }> = pending(
  () => () => {},
)

/** The same for renewals. */
export const watchCsOrderRenew: Watch<{ onRenew: (renewal: CsOrderPayload) => void }> = pending(
  () => () => {},
)
