import type { User } from '../people/records'
import type { Account, World } from '../world'

/** One call of the HTTP API, as its handler sees it. */
export interface Call {
  world: World
  input: Input
  /** Whose session it carries; 0 for none. */
  uid: number
}

/** A call with a valid session. */
export interface MemberCall extends Call {
  user: User
  account: Account
}

/** Handlers by method and path; what a handler returns is the envelope's `data`. */
export type Calls = Record<string, ((call: MemberCall) => unknown) | OpenCall>

interface OpenCall {
  withoutSession: (call: Call) => unknown
}

/** Marks the handler of a call that needs no session. */
export const open = (withoutSession: OpenCall['withoutSession']): OpenCall => ({ withoutSession })

/** A failure that the client is told, with the code by which it tells failures apart. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 1,
    readonly data: unknown = null,
  ) {
    super(message)
  }
}

/** Query and body of a call, read as the server reads them: by name and expected kind. */
export class Input {
  constructor(readonly values: Record<string, unknown>) {}

  has(name: string) {
    return this.values[name] !== undefined
  }

  number(name: string) {
    const value = Number(this.values[name])
    return Number.isFinite(value) ? value : 0
  }

  /** How much is ordered: 1 unless it's named, in whole steps. */
  quantity(step = 1) {
    const quantity = this.has('quantity') ? this.number('quantity') : 1
    if (quantity <= 0 || quantity % step !== 0) throw new Refusal('数量不正确')
    return quantity
  }

  text(name: string) {
    const value = this.values[name]
    return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
  }

  /** The text as it came, blanks included. */
  exact(name: string) {
    const value = this.values[name]
    return typeof value === 'string' ? value : ''
  }

  /** Ids come as a list or joined by ",". */
  ids(name: string) {
    const value = this.values[name]
    const pieces = Array.isArray(value) ? value : this.text(name).split(',')
    return pieces.map(Number).filter((id) => id > 0)
  }

  /** A list of records, each to be read in the same way. */
  rows(name: string) {
    const value = this.values[name]
    return Array.isArray(value) ? value.map((row) => new Input(row)) : []
  }

  page<Row>(rows: Row[]) {
    const size = this.number('size') || 20
    const start = ((this.number('page') || 1) - 1) * size
    return { total: rows.length, list: rows.slice(start, start + size) }
  }
}
