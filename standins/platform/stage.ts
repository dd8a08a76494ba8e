import type { IncomingHttpHeaders, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { send, sendJson } from './http'

/** What tests and journeys have asked of the platform beyond the world itself. */
export interface Stage {
  broken: BrokenCall[]
  captcha: Captcha
  update: OfferedUpdate
  /** Object storage answers 403 while this is set. */
  storageRefuses: boolean
  received: ReceivedCall[]
}

export interface BrokenCall {
  /** Path below the API address, such as "/user/balance". */
  path: string
  /** How many calls are hit; all when absent. */
  times?: number
  /** Milliseconds before the answer. */
  delay?: number
  /** Never answers. */
  hang?: boolean
  /** HTTP status of the answer, 200 when absent. */
  status?: number
  /** An envelope in place of the real one; code 0 with `data` replaces a good answer. */
  code?: number
  msg?: string
  data?: unknown
  /** A body that is no envelope. */
  body?: unknown
}

export interface Captcha {
  /** "click" shows a check that the user passes by one click; the others need nobody. */
  behaviour: 'click' | 'pass' | 'close' | 'fail' | 'silence' | 'throw'
  /** The two loader scripts; an empty one loads without bringing the constructor. */
  first: LoaderScript
  second: LoaderScript
}

type LoaderScript = 'good' | 'missing' | 'empty' | 'silent'

export interface OfferedUpdate {
  /** "missing": the update server has no manifest. */
  version: 'same' | 'newer' | 'missing'
  mandatory: boolean
  /** "elsewhere": at an address that the client's build doesn't allow. */
  package: 'good' | 'broken' | 'slow' | 'elsewhere' | 'none'
}

export interface ReceivedCall {
  method: string
  path: string
  query: Record<string, string>
  body: Record<string, unknown>
  headers: IncomingHttpHeaders
}

export const emptyStage = (): Stage => ({
  broken: [],
  captcha: { behaviour: 'click', first: 'good', second: 'good' },
  update: { version: 'same', mandatory: false, package: 'good' },
  storageRefuses: false,
  received: [],
})

/** Breaks a call as asked; answers whether nothing is left to answer. */
export async function interfere({ broken }: Stage, path: string, response: ServerResponse) {
  const rule = broken.find((rule) => rule.path === path && rule.times !== 0)
  if (!rule) return false
  if (rule.times) rule.times--
  if (rule.hang) return true
  if (rule.delay) await wait(rule.delay)

  const { status = 200, code, msg = '', data = null, body } = rule
  if (body !== undefined) sendJson(response, body, status)
  else if (code !== undefined) sendJson(response, { code, msg, data }, status)
  else if (status !== 200) send(response, status, 'text/plain', '')
  else return false
  return true
}
