import { isRecord } from '@/shared/utils/isRecord'
import type { ApiError } from './apiError'
import { clearAuthToken } from './authToken'

export interface RealAuthGateRequest {
  /** Address of the verification page; empty when the server gave none. */
  url: string
  /** Seconds. */
  expireIn: number
}

let sessionLost = false
let onUnauthorized: (() => void) | undefined
let onRealAuthGate: ((gate: RealAuthGateRequest) => void) | undefined

export function setUnauthorizedHandler(handler: () => void): void {
  onUnauthorized = handler
}

export function setRealAuthGateHandler(handler: (gate: RealAuthGateRequest) => void): void {
  onRealAuthGate = handler
}

/** Once for the life of the page, however many requests find the session invalid. */
export function reportSessionLost(): void {
  if (sessionLost) return
  sessionLost = true
  clearAuthToken()
  onUnauthorized?.()
}

export function openRealAuthGate({ data }: ApiError): void {
  const { url, expire_in } = isRecord(data) ? data : {}
  onRealAuthGate?.({
    url: typeof url === 'string' ? url : '',
    expireIn: Number(expire_in) || 0,
  })
}
