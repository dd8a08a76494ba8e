import type { IncomingHttpHeaders } from 'node:http'
import { type Exchange, readBody, sendJson } from '../http'
import { uidOfToken } from '../session'
import { interfere, type Stage } from '../stage'
import type { World } from '../world'
import { appearanceCalls } from './appearance'
import { type Calls, Input, type MemberCalls, Refusal } from './call'
import { chatCalls } from './chat'
import { clubAdminCalls } from './clubAdmin'
import { clubCalls } from './clubs'
import { deskCalls } from './desk'
import { giftCalls } from './gifts'
import { notificationCalls } from './notifications'
import { orderCalls } from './orders'
import { profileCalls } from './profile'
import { reportCalls } from './reports'
import { requestCalls } from './requests'
import { signInCalls } from './signIn'
import { siteCalls } from './site'
import { supportCalls } from './support'
import { talentCalls } from './talents'
import { voiceCalls } from './voice'
import { walletCalls } from './wallet'

const openCalls: Calls = { ...signInCalls, ...siteCalls }
const memberCalls: MemberCalls = {
  ...profileCalls,
  ...walletCalls,
  ...clubCalls,
  ...clubAdminCalls,
  ...talentCalls,
  ...requestCalls,
  ...orderCalls,
  ...deskCalls,
  ...notificationCalls,
  ...chatCalls,
  ...voiceCalls,
  ...appearanceCalls,
  ...giftCalls,
  ...reportCalls,
  ...supportCalls,
}

const corsHeaders = {
  'access-control-allow-methods': 'GET, POST, PUT, PATCH, DELETE',
  'access-control-allow-headers': 'content-type, x-author, x-version, x-platform, x-token',
  'access-control-max-age': '600',
}

/** Answers one call of the HTTP API in the envelope {code, msg, data}. */
export async function answerApi(exchange: Exchange, world: World, stage: Stage) {
  const { request, response, url, rest } = exchange
  if (request.method === 'OPTIONS') {
    response.writeHead(204, corsHeaders).end()
    return
  }

  const path = `/${rest}`
  const { method = 'GET', headers } = request
  const query = Object.fromEntries(url.searchParams)
  const body = JSON.parse((await readBody(request)).toString() || '{}')
  stage.received = [...stage.received.slice(-999), { method, path, query, body, headers }]
  if (await interfere(stage, path, response)) return

  const input = new Input({ ...query, ...body })
  try {
    const data = perform(`${method} ${path}`, input, world, headers)
    sendJson(response, { code: 0, msg: 'ok', data: data ?? null })
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure
    sendJson(response, { code: failure.code, msg: failure.message, data: failure.data })
  }
}

function perform(name: string, input: Input, world: World, headers: IncomingHttpHeaders) {
  const uid = uidOfToken(world, headers['x-token']?.toString()) ?? 0
  const openCall = openCalls[name]
  if (openCall) return openCall({ world, input, uid })

  const memberCall = memberCalls[name]
  if (!memberCall) throw new Refusal('接口不存在', 404)

  const user = world.users.get(uid)
  const account = world.accounts.get(uid)
  if (!user || !account) throw new Refusal('登录已失效，请重新登录', 100)
  return memberCall({ world, input, uid, user, account })
}
