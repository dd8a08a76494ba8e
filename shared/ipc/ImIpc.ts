import { type ZodType, z } from 'zod'
import { event, oneWay, request } from './channel'

export interface ImRequest {
  requestId: string
  action: string
  payload?: unknown
}

export interface ImResponse {
  requestId: string
  result?: unknown
  error?: string
}

export interface ImEvent {
  type: string
  data?: unknown
}

const imRequest: ZodType<ImRequest> = z.looseObject({
  requestId: z.string(),
  action: z.string(),
  payload: z.unknown().optional(),
})
// Anything but a text that says something counts as no error.
const imResponse = z.looseObject({
  requestId: z.string(),
  result: z.unknown().optional(),
  error: z.string().optional().catch(undefined),
}) as unknown as ZodType<ImResponse>
const imEvent: ZodType<ImEvent> = z.looseObject({ type: z.string(), data: z.unknown().optional() })

export const imIpc = {
  // Pages recognise a relay failure by this name inside the error's text.
  request: request<unknown>()('im:request', {
    payload: imRequest,
    refusal: 'IM 请求参数无效',
  }),
  dispatch: event<ImRequest>('im:dispatch'),
  response: oneWay('im:response', { from: ['imHost'], payload: imResponse }),
  hostReady: oneWay('im:host-ready', { from: ['imHost'] }),
  emit: oneWay('im:emit', { from: ['imHost'], payload: imEvent }),
  event: event<ImEvent>('im:event'),
}
