import type { IncomingHttpHeaders } from 'node:http'
import { uidOfToken } from '../credentials'
import { type Exchange, readBody, sendJson } from '../http'
import type { World } from '../world'
import { type Calls, Input, Refusal } from './call'
import * as topics from './calls'
import { interfere, remember } from './control'
import { written } from './manners'

const calls: Calls = Object.assign({}, ...Object.values(topics))

const corsHeaders = {
  'access-control-allow-methods': 'GET, POST, PUT, PATCH, DELETE',
  'access-control-allow-headers': 'content-type, x-author, x-version, x-platform, x-token',
  'access-control-max-age': '600',
}

/** Answers one call of the HTTP API in the envelope {code, msg, data}. */
export async function answerApi(exchange: Exchange, world: World) {
  const { request, response, url, rest } = exchange
  if (request.method === 'OPTIONS') {
    response.writeHead(204, corsHeaders).end()
    return
  }

  const path = `/${rest}`
  const { method = 'GET', headers } = request
  const query = Object.fromEntries(url.searchParams)
  const body = JSON.parse((await readBody(request)).toString() || '{}')
  remember(world, { method, path, query, body, headers })
  if (await interfere(world, path, response)) return

  const input = new Input({ ...query, ...body })
  try {
    const data = perform(`${method} ${path}`, input, world, headers)
    sendJson(response, written(world, { code: 0, msg: 'ok', data: data ?? null }))
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure
    const { code, message: msg, data } = failure
    sendJson(response, written(world, { code, msg, data }), code === 404 ? 404 : 200)
  }
}

function perform(name: string, input: Input, world: World, headers: IncomingHttpHeaders) {
  const answer = calls[name]
  if (!answer) throw new Refusal('接口不存在', 404)

  const uid = uidOfToken(world, headers['x-token']?.toString()) ?? 0
  if (typeof answer !== 'function') return answer.withoutSession({ world, input, uid })

  const user = world.users.get(uid)
  const account = world.accounts.get(uid)
  if (!user || !account) throw new Refusal('登录已失效，请重新登录', 100)
  return answer({ world, input, uid, user, account })
}
