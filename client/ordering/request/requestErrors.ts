import { getRequestErrorMessage, isApiError, isRefusedByServer } from '@/client/core/http/request'

const endings = [
  ...['已取消', '已过期', '已结束', '不存在'],
  ...['not found', 'cancelled', 'canceled', 'expired'],
]

/** The failure says that the request is over. */
export function isTerminalRequestError(failure: unknown): boolean {
  const text = getRequestErrorMessage(failure, '').toLowerCase()
  return (
    (isApiError(failure) && failure.status === 404) ||
    endings.some((ending) => text.includes(ending))
  )
}

/** The same call may work a little later. */
export function isTransientRequestError(failure: unknown): boolean {
  const isPutOff = isApiError(failure) && [408, 425, 429].includes(failure.status ?? 0)
  return failure instanceof Error && (isPutOff || !isRefusedByServer(failure))
}
