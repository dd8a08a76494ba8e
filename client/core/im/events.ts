/*
 * Lets callers subscribe to the messaging events that arrive over the app bridge. onImEvent
 * attaches a handler to the bridge, onImEventType narrows that to one type, and the named
 * subscriptions build on it, some of them reshaping the data first. The whole event is passed
 * along as the second argument. No state is kept here, so whoever subscribes must hold on to the
 * returned function and call it.
 */
import type { ImEvent } from '@/shared/ipc/ImIpc'
import { isRecord } from '@/shared/utils/isRecord'
import { getAppBridge } from '../bridge/appBridge'
import { isObjectLike } from './messages'
import { type ImConnectionChange, ImEventType, type NormalizedImMessage } from './vocabulary'

/** Every subscription answers the function that ends it. */
type Dispose = () => void
type Handler<Data> = (data: Data, event: ImEvent) => void

/**
 * One record and a list of records look alike to handlers: m becomes [m], while [m, n] stays as it
 * is.
 */
const listOf = (data: unknown): unknown[] => (Array.isArray(data) ? data : [data])

export function onImEvent(handler: (event: ImEvent) => void): Dispose {
  // Without a bridge the handler is never called, and the caller still gets a function it can call
  // to unsubscribe.
  return getAppBridge()?.im.onEvent(handler) ?? (() => undefined)
}

export function onImEventType<Data = unknown>(type: ImEventType, handler: Handler<Data>): Dispose {
  return onImEvent((event) => {
    // The cast checks nothing at run time; Data is the caller's claim about this event type.
    if (event.type === type) handler(event.data as Data, event)
  })
}

/** A kick comes as a text or as a record with a `type`; either names its kind. */
export function kickTypeOf(data: unknown): string | undefined {
  const type = isRecord(data) ? data.type : data
  return typeof type === 'string' ? type : undefined
}

export const onImKickedOut = (handler: Handler<{ type?: string }>): Dispose =>
  onImEventType(ImEventType.KICKED_OUT, (data, event) => handler({ type: kickTypeOf(data) }, event))

export const onImMessagesReceived = (handler: Handler<NormalizedImMessage[]>): Dispose =>
  onImEventType(ImEventType.MESSAGE_RECEIVED, (data, event) =>
    handler(listOf(data) as NormalizedImMessage[], event),
  )

export const onImMessagesRevoked = (handler: Handler<NormalizedImMessage[]>): Dispose =>
  onImEventType(ImEventType.MESSAGE_REVOKED, (data, event) =>
    handler(listOf(data).filter(isObjectLike) as NormalizedImMessage[], event),
  )

export const onImConversationUpdated = (handler: Handler<unknown>): Dispose =>
  onImEventType(ImEventType.CONVERSATION_UPDATED, handler)

export const onImGroupListUpdated = (handler: Handler<{ groupIDs?: string[] }>): Dispose =>
  onImEventType(ImEventType.GROUP_LIST_UPDATED, handler)

export const onImConnectionChanged = (handler: Handler<ImConnectionChange>): Dispose =>
  onImEventType(ImEventType.CONNECTION, handler)

export function bindImSessionHandlers(handlers: {
  onKickedOut: Handler<{ type?: string }>
}): Dispose {
  return onImKickedOut(handlers.onKickedOut)
}
