import { onImMessagesReceived } from '@/client/core/im/events'
import { isObjectLike } from '@/client/core/im/messages'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import {
  type CsPayloadCheck,
  checkCsConfirmation,
  checkCsRenewal,
} from '@/client/ordering/confirm/checkCsPayload'
import {
  acceptCsOrderSignalOnce,
  type CsOrderPayload,
  type CsOrderSignalScope,
  isCsOrderForSelf,
  isCsOrderSignalInScope,
  isTrustedCsOrderSender,
  parseCsOrderConfirmSignal,
  parseCsOrderRenewSignal,
  releaseCsOrderSignal,
} from './csOrderSignals'

const warn = failureWarner(createLogger('客服订单'))

export interface CsOrderWatchOptions extends CsOrderSignalScope {
  /** The group to listen to; empty for none. */
  getImGroupId: () => string
  getSelfUid: () => number | null | undefined
  getSelfImUserId: () => string | null | undefined
}

/**
 * Tells of orders that customer service placed and the signed-in customer has to confirm. What it
 * tells was checked with the order's own record. Answers what ends the watch.
 */
export const watchCsOrderConfirm = ({
  onConfirm,
  ...options
}: CsOrderWatchOptions & { onConfirm: (order: CsOrderPayload) => void }) =>
  watch(options, onConfirm, {
    parse: parseCsOrderConfirmSignal,
    keyOf: ({ order_no }) => `confirm:${order_no}`,
    check: checkCsConfirmation,
  })

/** The same for renewals. */
export const watchCsOrderRenew = ({
  onRenew,
  ...options
}: CsOrderWatchOptions & { onRenew: (renewal: CsOrderPayload) => void }) =>
  watch(options, onRenew, {
    parse: parseCsOrderRenewSignal,
    keyOf: ({ renewal_id, order_no }) => `renew:${renewal_id ?? order_no}`,
    check: checkCsRenewal,
  })

interface Kind {
  parse: (message: NormalizedImMessage) => { data: CsOrderPayload } | undefined
  keyOf: (order: CsOrderPayload) => string
  check: CsPayloadCheck
}

function watch(
  { getImGroupId, getSelfUid, getSelfImUserId, ...scope }: CsOrderWatchOptions,
  tell: (order: CsOrderPayload) => void,
  { parse, keyOf, check }: Kind,
): () => void {
  let isOver = false
  let earlier = Promise.resolve()

  function hear(message: NormalizedImMessage): void {
    if (message.isSelf || !isCsOrderSignalInScope(message, getImGroupId().trim(), scope)) return
    const sent = parse(message)?.data
    const self = { uid: getSelfUid(), imUserId: getSelfImUserId() }
    if (!sent || !isCsOrderForSelf(sent, self)) return
    const key = keyOf(sent)
    if (!acceptCsOrderSignalOnce(key, self)) return

    const checked = check(sent, { uid: self.uid, isTrusted: isTrustedCsOrderSender(message) })
    earlier = earlier
      .then(async () => {
        const order = await checked
        if (order && !isOver) tell(order)
        else releaseCsOrderSignal(key, self)
      })
      // One that fails holds up none of the next.
      .catch(warn('客服订单提醒失败'))
  }

  const end = onImMessagesReceived((messages) => messages.filter(isObjectLike).forEach(hear))
  return () => {
    isOver = true
    end()
  }
}
