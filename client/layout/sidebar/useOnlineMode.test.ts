import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getCurrentUserInfo, setOnlineMode } from '@/client/core/api/user'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { useOnlineMode } from './useOnlineMode'

vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')

beforeEach(() => {
  vi.resetAllMocks()
  installFakeAppBridge()
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 1 }
  vi.mocked(getCurrentUserInfo).mockResolvedValue({ uid: 1, online_mode: 1 })
})

test('one choice at a time, and none for the mode that holds', async () => {
  const { current, applying, choose } = useOnlineMode()
  expect(await choose(0)).toBe(false)
  const first = choose(1)
  expect(applying.value).toBe(1)
  expect(await choose(1)).toBe(false)
  expect(await first).toBe(true)
  expect([current.value, applying.value]).toEqual([1, undefined])
  expect(setOnlineMode).toHaveBeenCalledOnce()
})

test('a refused mode is told, and another try is free', async () => {
  vi.mocked(setOnlineMode).mockRejectedValueOnce(new ApiError(1, '操作太频繁'))
  const { current, choose } = useOnlineMode()
  expect(await choose(1)).toBe(false)
  expect(current.value).toBe(0)
  expect(showToast).toHaveBeenCalledExactlyOnceWith('在线状态更新失败：操作太频繁', 'error')
  expect(await choose(1)).toBe(true)
})
