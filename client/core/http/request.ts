import axios, { type AxiosInstance, isAxiosError } from 'axios'
import { buildSettings } from '@/shared/buildSettings'
import {
  ApiError,
  isRefusedByServer,
  isSessionInvalid,
  networkFailure,
  realAuthRequiredCode,
  toApiError,
  unexplained,
} from './apiError'
import { getAuthToken, untilSignedIn } from './authToken'
import { readEnvelope } from './envelope'
import { tellLostChange, tellRefusedChange } from './failedChange'
import { logFailedCall } from './failureLog'
import { openRealAuthGate, reportSessionLost } from './hooks'
import { isRepeated, noteUnanswered } from './onceOnline'
import { showToast } from './toast'

export { ApiError, getRequestErrorMessage, isApiError, isRefusedByServer } from './apiError'
export { clearAuthToken, getAuthToken, setAuthToken } from './authToken'
export { type RealAuthGateRequest, setRealAuthGateHandler, setUnauthorizedHandler } from './hooks'

export interface RequestOptions {
  /** Query values. */
  params?: object
  /** Request body; `delete` takes its body only from here. */
  data?: unknown
  headers?: Record<string, string>
  /** Milliseconds; 15000 when absent. */
  timeout?: number
  /** No error toast, and no failure record unless `skipApiFailureLog` is false. */
  silent?: boolean
  skipErrorToast?: boolean
  /** true: never a failure record; false: always one. */
  skipApiFailureLog?: boolean
  /** The session token isn't sent. */
  skipAuth?: boolean
  /** The body is returned as it came. */
  raw?: boolean
  /** false for one that only reads, signs in or says where the user is: nobody has to look after it. */
  isChange?: boolean
}

interface Call extends RequestOptions {
  method: 'get' | 'post' | 'put' | 'patch' | 'delete'
  url: string
}

const usualTimeout = 15_000
let transport: AxiosInstance | undefined

const getTransport = () => {
  transport ??= axios.create({
    baseURL: buildSettings.apiBase,
    // The session token goes to the API server only.
    allowAbsoluteUrls: false,
    timeout: usualTimeout,
    headers: { 'Content-Type': 'application/json' },
    transitional: { clarifyTimeoutError: true },
    // Chromium would keep the answers, the messaging credential among them, readable on the disk.
    adapter: 'fetch',
    fetchOptions: { cache: 'no-store' },
  })
  return transport
}

async function send(call: Call): Promise<unknown> {
  const wasAskedBefore = isRepeated()
  await untilSignedIn()
  try {
    const { method, url, params, data, timeout } = call
    const headers = { ...call.headers, ...identification(call) }
    const answer = await getTransport().request({
      method,
      url,
      params,
      data,
      headers,
      ...(timeout !== undefined && { timeout }),
      ...(!call.raw && { transformResponse: readJson }),
    })
    return call.raw ? answer.data : unwrap(answer.data)
  } catch (thrown) {
    const error = toApiError(thrown, { isChange: isChange(call) })
    error.isKnown = wasAskedBefore && !isRefusedByServer(error)
    handleFailure(call, error)
    // A server that was too slow to answer may act as late again.
    if (isChange(call) && isTimeout(thrown)) setTimeout(tellLostChange, usualTimeout)
    throw error
  }
}

const isTimeout = (thrown: unknown) => isAxiosError(thrown) && thrown.code === 'ETIMEDOUT'

const isChange = ({ method, isChange = method !== 'get' }: Call) => isChange

function identification({ skipAuth }: RequestOptions) {
  const token = !skipAuth && getAuthToken()
  return {
    'x-author': 'Lumora',
    'x-version': buildSettings.version,
    'x-platform': 'pc',
    ...(token && { 'x-token': token }),
  }
}

/** What isn't JSON comes from a gateway or a hotel's network, or was cut short: no success. */
function readJson(text: string, _headers: unknown, status = 0): unknown {
  if (status === 204) return null
  try {
    return JSON.parse(text)
  } catch {
    if (status < 200 || status >= 300) return text
    throw new ApiError(-1, networkFailure, { data: text.slice(0, 200) })
  }
}

/** Whatever isn't an envelope is the caller's to read. */
function unwrap(body: unknown): unknown {
  const envelope = readEnvelope(body)
  if (!envelope) return body
  const { code, msg, data } = envelope
  if (code !== 0) throw new ApiError(code, msg || unexplained, { data })
  return data
}

function handleFailure(call: Call, error: ApiError): void {
  const { silent, skipErrorToast, skipApiFailureLog = silent } = call
  if (isSessionInvalid(error)) reportSessionLost()
  else if (isChange(call)) tellChange(call.url, error)
  if (!isRefusedByServer(error)) noteUnanswered()
  if (!skipApiFailureLog) logFailedCall(call, error)
  if (error.code === realAuthRequiredCode) openRealAuthGate(error)
  else if (!silent && !skipErrorToast && !error.isKnown) showToast(error.message, 'error')
}

function tellChange(path: string, error: ApiError): void {
  if (isRefusedByServer(error)) tellRefusedChange(path)
  else void tellLostChange()
}

/**
 * The platform's API: every method answers the envelope's `data` or fails with an `ApiError`. What the
 * answer holds is known once it is read, with the readers of `api/readers.ts`.
 */
export const request = {
  get: (url: string, options?: RequestOptions) => send({ ...options, method: 'get', url }),
  post: (url: string, data?: unknown, options?: RequestOptions) =>
    send({ ...options, method: 'post', url, data }),
  put: (url: string, data?: unknown, options?: RequestOptions) =>
    send({ ...options, method: 'put', url, data }),
  patch: (url: string, data?: unknown, options?: RequestOptions) =>
    send({ ...options, method: 'patch', url, data }),
  delete: (url: string, options?: RequestOptions) => send({ ...options, method: 'delete', url }),
}
