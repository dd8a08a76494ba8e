import { expect, test } from 'vitest'
import { ApiError } from '@/client/core/http/request'
import { isTerminalRequestError, isTransientRequestError } from './requestErrors'

test.each([
  [new ApiError(404, '', { status: 404 }), 'over'],
  [new ApiError(1, '需求单已取消'), 'over'],
  [new ApiError(1, 'Request Expired'), 'over'],
  [new ApiError(-1, '网络异常，请检查网络连接'), 'worth a retry'],
  [new ApiError(503, '', { status: 503 }), 'worth a retry'],
  [new ApiError(429, '', { status: 429 }), 'worth a retry'],
  [new TypeError('broken'), 'worth a retry'],
  [new ApiError(1, '您无权操作该需求单'), 'final'],
  [new ApiError(403, '', { status: 403 }), 'final'],
  [undefined, 'final'],
])('%o means that the request is %s', (failure, meaning) => {
  const isRetried = isTransientRequestError(failure) && 'worth a retry'
  expect((isTerminalRequestError(failure) && 'over') || isRetried || 'final').toBe(meaning)
})
