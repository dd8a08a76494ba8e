import { numberOf, numbersOf, readObject, textsOf, trimmedText } from '@/client/core/api/readers'
import { customSignalOf, scalarText } from '@/client/core/im/customMessage'
import { isSameImUser, isSystemNoticeAccount } from '@/client/core/im/ids'
import { isGroupMessage, isMessageInGroup } from '@/client/core/im/messages'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { isSystemSignalSender } from '@/client/im/signals/senderRules'

/** Reads what tells a customer of an order, or a renewal, that customer service placed for them. */
const parserOf =
  <Type extends string>(type: Type) =>
  (message: NormalizedImMessage) => {
    const signal = customSignalOf(message, type)
    const data = normalizeCsOrderPayload(signal?.data)
    if (!signal || !data) return
    return { type, data, ...textsOf(signal, 'event', 'seq'), ...numbersOf(signal, 'ts') }
  }

export const parseCsOrderConfirmSignal = parserOf('cs_order_confirm')
export const parseCsOrderRenewSignal = parserOf('cs_order_renew_confirm')
export type CsOrderConfirmSignal = NonNullable<
  ReturnType<typeof parseCsOrderConfirmSignal | typeof parseCsOrderRenewSignal>
>

export type CsOrderPayload = NonNullable<ReturnType<typeof normalizeCsOrderPayload>>
export function normalizeCsOrderPayload(data: unknown) {
  const record = readObject(data) ?? {}
  const order_no = trimmedText(record.order_no)
  if (!order_no) return
  const club_id = numberOf(record.club_id)
  const renewal_id = numberOf(record.renewal_id) || numberOf(record.renew_id)
  return {
    order_no,
    ...numbersOf(record, 'buyer_uid', 'order_price', 'companion_type'),
    ...textsOf(record, 'im_user_id', 'body'),
    /** It may carry its unit. */
    quantity: scalarText(record.quantity).trim(),
    ...(club_id > 0 && { club_id }),
    ...(renewal_id > 0 && { renewal_id }),
  }
}

/** Which conversations are listened to, besides the watched group. */
export interface CsOrderSignalScope {
  /** True when absent. */
  includeSystemNoticeC2c?: boolean
  includeAnyGroup?: boolean
}

export function isCsOrderSignalInScope(
  message: NormalizedImMessage,
  imGroupId: string,
  { includeSystemNoticeC2c = true, includeAnyGroup = false }: CsOrderSignalScope,
): boolean {
  if (isMessageInGroup(message, imGroupId)) return true
  if (isGroupMessage(message)) return includeAnyGroup
  const peer = message.conversationID?.replace(/^C2C/i, '')
  return includeSystemNoticeC2c && [message.from, message.to, peer].some(isSystemNoticeAccount)
}

/**
 * Any member of a group can write such a signal, and the server may write under other accounts too:
 * what another sender says holds only as far as the order's own record does.
 */
export const isTrustedCsOrderSender = ({ from }: NormalizedImMessage): boolean =>
  isSystemSignalSender(from) || isSystemNoticeAccount(from)

/** The signed-in user; either id may not be known yet. */
interface CsOrderAddressee {
  uid?: number | null
  imUserId?: string | null
}

export const isCsOrderForSelf = (order: CsOrderPayload, self: CsOrderAddressee): boolean =>
  (order.buyer_uid > 0 && order.buyer_uid === self.uid) ||
  isSameImUser(order.im_user_id, self.imUserId)

const repeatWindow = 600_000
const keptKeys = 100
const acceptedAt = new Map<string, number>()

const fullKeyOf = (key: string, { uid, imUserId }: CsOrderAddressee) =>
  `${uid ? `uid:${uid}` : `im:${imUserId?.trim() ?? ''}`}:${key}`

/** The same signal comes by several roads: for ten minutes only the first one counts. */
export function acceptCsOrderSignalOnce(key: string, self: CsOrderAddressee): boolean {
  const now = Date.now()
  const isRecent = (time = 0) => now - time < repeatWindow
  const fullKey = fullKeyOf(key, self)
  if (isRecent(acceptedAt.get(fullKey))) return false
  acceptedAt.set(fullKey, now)
  if (acceptedAt.size > keptKeys) {
    for (const [old, time] of acceptedAt) if (!isRecent(time)) acceptedAt.delete(old)
  }
  return true
}

/** For a signal that turned out to be forged: the true one may still come. */
export function releaseCsOrderSignal(key: string, self: CsOrderAddressee): void {
  acceptedAt.delete(fullKeyOf(key, self))
}
