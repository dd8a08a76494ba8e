import { expect, test, vi } from 'vitest'
import { attempt } from './attempt'
import { ApiError } from './request'
import { showToast } from './toast'

vi.mock('./toast')

test.each([
  ['is refused', () => Promise.reject(new ApiError(1, '余额不足')), '余额不足'],
  ['fails without words', () => Promise.reject(new Error()), '购买失败'],
  ['sent nothing', async () => false, '购买失败'],
  [
    'wants a real name first, which has its own dialog',
    () => Promise.reject(new ApiError(2001, '请先完成实名认证')),
    undefined,
  ],
])('an action that %s', async (_, action, told) => {
  vi.clearAllMocks()
  expect(await attempt(action(), { done: '购买成功', failed: '购买失败' })).toBe(false)
  expect(vi.mocked(showToast).mock.calls).toEqual(told ? [[told, 'error']] : [])
})
