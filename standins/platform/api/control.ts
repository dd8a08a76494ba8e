import type { IncomingHttpHeaders, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { send, sendJson } from '../http'
import type { World } from '../world'
import { written } from './manners'

interface BrokenCall {
  /** Path below the API address, such as "/user/balance"; every call when absent. */
  path?: string
  /** How many calls are hit; all when absent. */
  times?: number
  /** Milliseconds before the answer. */
  delay?: number
  /** The answer waits until the calls are mended. */
  held?: boolean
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

interface ReceivedCall {
  method: string
  path: string
  query: Record<string, string>
  body: Record<string, unknown>
  headers: IncomingHttpHeaders
}

export const initialCalls = () => ({
  brokenCalls: [] as BrokenCall[],
  receivedCalls: [] as ReceivedCall[],
})

export const apiControl = (world: World) => ({
  /** Later rules wait until the earlier ones for the same path are used up. */
  break: (call: BrokenCall) => {
    world.brokenCalls.push(call)
  },
  mend: () => {
    world.brokenCalls = []
  },
  /** The calls of a path so far, or all of them. */
  received: ({ path }: { path?: string } = {}) =>
    world.receivedCalls.filter((call) => path === undefined || call.path === path),
})

export function remember(world: World, call: ReceivedCall) {
  world.receivedCalls = [...world.receivedCalls.slice(-999), call]
}

/** Breaks a call as asked; answers whether nothing is left to answer. */
export async function interfere(world: World, path: string, response: ServerResponse) {
  const rule = world.brokenCalls.find((rule) => (rule.path ?? path) === path && rule.times !== 0)
  if (!rule) return false
  if (rule.times) rule.times--
  if (rule.hang) return true
  if (rule.delay) await wait(rule.delay)
  while (rule.held && world.brokenCalls.includes(rule)) await wait(10)

  const { status = 200, code, msg = '', data = null, body } = rule
  if (body !== undefined) sendJson(response, body, status)
  else if (code !== undefined) sendJson(response, written(world, { code, msg, data }), status)
  else if (status !== 200) send(response, status, 'text/plain', '')
  else return false
  return true
}
