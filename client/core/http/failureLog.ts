import { buildSettings } from '@/shared/buildSettings'
import { createLogger } from '../log/logger'
import { type ApiError, isSessionInvalid } from './apiError'

const logger = createLogger('API')

export interface FailedCall {
  method: string
  url: string
  params?: unknown
  data?: unknown
}

export function logFailedCall(call: FailedCall, error: ApiError): void {
  const { status, code, message } = error
  const method = call.method.toUpperCase()
  const path = pathOf(call.url)
  const [level, ending] = severity(error)
  logger[level](`${method} ${path} ${ending}`, {
    method,
    path,
    status,
    code,
    message,
    request: { params: call.params, data: call.data },
    response: { data: error.data },
  })
}

function severity(error: ApiError) {
  if (isSessionInvalid(error)) return ['info', '授权失效'] as const
  if (error.status) return ['error', 'HTTP 请求失败'] as const
  return ['warn', '业务请求失败'] as const
}

function pathOf(url: string): string {
  try {
    return url && new URL(url, buildSettings.apiBase).pathname
  } catch {
    return url.split('?')[0] ?? ''
  }
}
