import { isRecord } from '@/shared/utils/isRecord'

/** The form in which the API server answers: `code` 0 means success. */
export interface ApiEnvelope {
  code: number
  msg: string
  data: unknown
}

export function readEnvelope(body: unknown): ApiEnvelope | undefined {
  if (!isRecord(body) || !('code' in body) || !('msg' in body) || !('data' in body)) return
  const code = Number(body.code)
  return Number.isFinite(code) ? { code, msg: readMessage(body.msg), data: body.data } : undefined
}

const readMessage = (msg: unknown) =>
  ['string', 'number', 'boolean'].includes(typeof msg) ? String(msg) : ''
