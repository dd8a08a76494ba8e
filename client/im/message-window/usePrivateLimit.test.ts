import { beforeEach, expect, test, vi } from 'vitest'
import { getPrivateMessagePermission } from '@/client/core/im/chatApi'
import { usePrivateLimit } from './usePrivateLimit'

vi.mock('@/client/core/im/chatApi', () => ({ getPrivateMessagePermission: vi.fn() }))
const permission = vi.mocked(getPrivateMessagePermission)

beforeEach(() => {
  permission.mockReset()
})

test.each([
  [{ can_send: false, tip: '对方已关闭私信', limit: 3 }, '对方已关闭私信'],
  [{ can_send: false, tip: '', limit: 3 }, '对方回复前，你最多只能发送 3 条消息'],
  [{ can_send: false, limit: 0 }, '对方回复前，你最多只能发送 1 条消息'],
])('%o refuses with "%s"', async (answer, reason) => {
  permission.mockResolvedValue(answer)
  await expect(usePrivateLimit('dev_t_42')()).rejects.toThrow(reason)
  expect(permission.mock.lastCall?.[0]).toBe(42)
})

test('a check that fails leaves it to the server, and is made again', async () => {
  permission.mockRejectedValue(new Error('网络异常'))
  const check = usePrivateLimit('t_42')
  await check()
  await check()
  expect(permission).toHaveBeenCalledTimes(2)
})

test('who may write without limit is asked for again after five minutes', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  permission.mockResolvedValue({ can_send: true, remaining: -1 })
  const check = usePrivateLimit('t_42')
  await check()
  vi.setSystemTime(Date.now() + 299_999)
  await check()
  expect(permission).toHaveBeenCalledTimes(1)
  vi.setSystemTime(Date.now() + 1)
  await check()
  expect(permission).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
