import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getLevelInfo } from '@/client/core/api/user'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { useUserStore } from '@/client/core/stores/user'
import type { BridgeDispatch } from '@/shared/ipc/BridgeIpc'
import { handleBridgeRequest } from './bridgeResponder'

vi.mock('@/client/core/api/user')

let bridge: FakeAppBridge
const ask = async (method: string) => {
  await handleBridgeRequest({ requestId: 'r1', method } as BridgeDispatch)
  return bridge.bridge.respond.mock.lastCall?.[0]
}

beforeEach(() => {
  bridge = installFakeAppBridge()
  setActivePinia(createPinia())
})

test('before the profile is there, only the user is refused', async () => {
  expect(await ask('getUserInfo')).toEqual({ requestId: 'r1', ok: false, error: '用户资料未就绪' })
  const unverified = { requestId: 'r1', ok: true, data: { verified: false } }
  expect(await ask('isRealNameVerified')).toEqual(unverified)
  expect(await ask('pay')).toMatchObject({ ok: false, error: '不支持的桥方法: pay' })
})

test('the user is told without a level when that cannot be had', async () => {
  useUserStore().profile = { uid: 7, custom_id: 'c7', auth_status: 1 }
  vi.mocked(getLevelInfo).mockRejectedValueOnce(new Error('away'))
  expect(await ask('getUserInfo')).toMatchObject({
    ok: true,
    data: { userId: 7, customId: 'c7', level: null },
  })
  vi.mocked(getLevelInfo).mockResolvedValueOnce({ level: 3, exp_to_next: 20 })
  expect(await ask('getUserInfo')).toMatchObject({ data: { level: { level: 3, expToNext: 20 } } })
  expect(await ask('isRealNameVerified')).toMatchObject({ data: { verified: true } })
})
