import { z } from 'zod'
import { event, oneWay, request } from './channel'

const webPageMethods = [
  'isLogin',
  'getUserInfo',
  'isRealNameVerified',
  'sessionExpired',
  'openPrivateChat',
] as const

const invocation = z.strictObject({
  method: z.enum(webPageMethods),
  params: z.record(z.string(), z.unknown()).optional(),
})

const bridgeResponse = z.strictObject({
  requestId: z.string(),
  ok: z.boolean(),
  data: z.unknown().optional(),
  error: z.string().optional(),
})

export type WebPageInvocation = z.infer<typeof invocation>
export type BridgeResponse = z.infer<typeof bridgeResponse>

export interface BridgeDispatch {
  requestId: string
  method: 'getUserInfo' | 'isRealNameVerified'
}

export interface BridgeUserInfo {
  userId: unknown
  nickname: unknown
  avatar: unknown
  mobile: unknown
  customId: unknown
  level: {
    level: unknown
    levelName: unknown
    levelIcon: unknown
    levelExp: unknown
    nextLevelExp: unknown
    expToNext: unknown
  } | null
}

export const bridgeIpc = {
  invoke: request<unknown>()('bridge:invoke', {
    from: 'platformPages',
    denied: '当前页面无权调用',
    payload: invocation,
    refusal: 'bridge:invoke 参数无效',
  }),
  dispatch: event<BridgeDispatch>('bridge:dispatch'),
  respond: oneWay('bridge:respond', { from: ['main'], payload: bridgeResponse }),
  sessionExpired: event('bridge:session-expired'),
}
