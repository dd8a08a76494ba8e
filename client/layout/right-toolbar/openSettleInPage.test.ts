import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getSiteConfig } from '@/client/core/api/site'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { openSettleInPage } from './openSettleInPage'

vi.mock('@/client/core/api/site')
vi.mock('@/client/core/http/toast')

test.each([
  [{ settlein: ' https://join.example ' }, true, undefined],
  [{ settlein: ' ' }, undefined, ['暂未配置入驻链接', 'info']],
  [{}, undefined, ['暂未配置入驻链接', 'info']],
  [{ settlein: 'ftp://join.example' }, false, ['打开入驻链接失败', 'error']],
  [new Error('网络异常'), undefined, ['网络异常', 'error']],
])('with %o, opened: %s, the user is told %o', async (config, opened, toast) => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  const { app } = installFakeAppBridge({ app: { openExternal: async () => opened === true } })
  if (config instanceof Error) vi.mocked(getSiteConfig).mockRejectedValue(config)
  else vi.mocked(getSiteConfig).mockResolvedValue(config)

  await openSettleInPage()
  expect(app.openExternal).toHaveBeenCalledTimes(opened === undefined ? 0 : 1)
  if (opened) expect(app.openExternal).toHaveBeenCalledWith('https://join.example')
  expect(vi.mocked(showToast).mock.lastCall).toEqual(toast)
})
