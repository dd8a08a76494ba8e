import type { ZodType } from 'zod'
import type { WindowRole } from '../windowRole'

/**
 * What a refused caller is told: a text rejects the page's call with it, a record is the call's
 * answer. One-way messages are dropped silently, whatever stands here.
 */
export type Refusal = string | { answer: unknown }

export interface ChannelRules<Sent, Received> {
  /**
   * The windows that may use the channel; every window of the client when absent. "platformPages"
   * are pages of the platform's own web origins, in whichever window they are shown.
   */
  from?: readonly WindowRole[] | 'platformPages'
  /** Told to a window that may not. Checked before the payload. */
  denied?: Refusal
  /** Told instead to a page that belongs to no window. */
  unidentified?: Refusal
  /** Without a schema the channel takes no payload, and one that comes is ignored. */
  payload?: ZodType<Received, Sent>
  /** Told when the payload does not fit; the schema's own message when absent. */
  refusal?: Refusal
}

interface Channel<Kind extends string, Sent, Received, Answer>
  extends ChannelRules<Sent, Received> {
  kind: Kind
  name: string
  /** Exists for the compiler only. */
  answers?: Answer
}

export type RequestChannel<Sent = unknown, Received = Sent, Answer = unknown> = Channel<
  'request',
  Sent,
  Received,
  Answer
>
export type OneWayChannel<Sent = unknown, Received = Sent> = Channel<
  'oneWay',
  Sent,
  Received,
  undefined
>
export type PortChannel<Sent = unknown, Received = Sent> = Channel<
  'port',
  Sent,
  Received,
  undefined
>
export type SyncChannel<Answer = unknown> = Channel<'sync', undefined, undefined, Answer>

export interface EventChannel<Payload> {
  kind: 'event'
  name: string
  carries?: Payload
}

export type AnyChannel =
  RequestChannel | OneWayChannel | PortChannel | SyncChannel | EventChannel<unknown>

/** A call that the desktop process answers: `request<Answer>()('family:action', rules)`. */
export function request<Answer = void>() {
  return <Sent = undefined, Received = Sent>(
    name: string,
    rules: ChannelRules<Sent, Received> = {},
  ): RequestChannel<Sent, Received, Answer> => ({ kind: 'request', name, ...rules })
}

/** A message that nobody answers. */
export function oneWay<Sent = undefined, Received = Sent>(
  name: string,
  rules: ChannelRules<Sent, Received> = {},
): OneWayChannel<Sent, Received> {
  return { kind: 'oneWay', name, ...rules }
}

/** A one-way message that carries one message port; what goes wrong is told on the port. */
export function withPort<Sent, Received = Sent>(
  name: string,
  rules: ChannelRules<Sent, Received>,
): PortChannel<Sent, Received> {
  return { kind: 'port', name, ...rules }
}

/** A read that blocks the page until it is answered. */
export function sync<Answer>(name: string): SyncChannel<Answer> {
  return { kind: 'sync', name }
}

/** A push from the desktop process to pages. */
export function event<Payload = undefined>(name: string): EventChannel<Payload> {
  return { kind: 'event', name }
}
