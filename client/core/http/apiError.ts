import { type AxiosError, isAxiosError } from 'axios'
import { readEnvelope } from './envelope'

const sessionInvalidCode = 100
export const realAuthRequiredCode = 2001
/** What a failure says that came without words. */
export const unexplained = '请求失败'
export const networkFailure = '网络异常，请检查网络连接'
const lostChange = '网络异常，操作可能已生效，请核对后再试'

interface Details {
  data?: unknown
  status?: number
}

/** The one error of failed requests: its message can be shown to the user. */
export class ApiError extends Error {
  override readonly name = 'ApiError'
  readonly data?: unknown
  /** Only when the answer itself lay outside the success range. */
  readonly status?: number
  /** The same request has failed before, and nobody has asked for it again. */
  isKnown = false

  constructor(
    /** The envelope's code, else the HTTP status, else -1. */
    readonly code: number,
    message: string,
    { data, status }: Details = {},
  ) {
    super(message)
    this.data = data
    this.status = status
  }
}

export const isApiError = (value: unknown): value is ApiError => value instanceof ApiError

/** The server has said no; other requests may have got lost on the way, or only their answers. */
export const isRefusedByServer = (failure: unknown): boolean =>
  isApiError(failure) && failure.code !== -1 && (failure.status ?? 0) < 500

export const isSessionInvalid = ({ code, status }: ApiError) =>
  status === 401 || code === sessionInvalidCode

/** `isChange`: the request was to change something, and may have, if it got no answer. */
export function toApiError(thrown: unknown, { isChange = false } = {}): ApiError {
  if (isApiError(thrown)) return thrown
  if (isAxiosError(thrown)) {
    const status = thrown.response?.status
    const envelope = readEnvelope(thrown.response?.data)
    const isLost = isChange && !thrown.response && thrown.code !== 'ERR_CANCELED'
    const message = envelope?.msg || (isLost ? lostChange : transportText(thrown))
    return new ApiError(envelope?.code ?? status ?? -1, message, { data: envelope?.data, status })
  }
  if (thrown instanceof Error) return new ApiError(-1, thrown.message || unexplained)
  return new ApiError(-1, unexplained, { data: thrown })
}

/** The text to show for any thrown value. */
export function getRequestErrorMessage(error: unknown, fallback = unexplained): string {
  if (isApiError(error)) return isMarkup(error.message) ? fallback : error.message || fallback
  if (isAxiosError(error)) {
    const envelope = readEnvelope(error.response?.data)
    return envelope ? envelope.msg || fallback : transportText(error)
  }
  const envelope = readEnvelope(error)
  if (envelope) return envelope.msg || fallback
  // An answer in which something was missing: its words are for programmers.
  if (error instanceof TypeError) return fallback
  return (error instanceof Error && error.message) || fallback
}

/** Object storage says in XML why it refuses a file, and that is meant for its operators. */
const isMarkup = (text: string) => /^\s*<[?!\w]/.test(text)

function transportText({ code, response }: AxiosError): string {
  if (response) return `请求失败（${response.status}）`
  if (code === 'ETIMEDOUT') return '请求超时，请稍后重试'
  if (code === 'ERR_CANCELED') return '请求已取消'
  return networkFailure
}
