// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getSiteConfig } from '@/client/core/api/site'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import AgreementLink from './AgreementLink.vue'

vi.mock('@/client/core/api/site')
vi.mock('@/client/core/http/toast')

test('a page whose address could not be had at first opens once the server is back', async () => {
  const { app } = installFakeAppBridge({ role: 'auth' })
  const props = { name: '用户协议', page: 'agreement' as const }
  const link = mount(AgreementLink, { props, global: { plugins: [createPinia()] } })

  vi.mocked(getSiteConfig).mockRejectedValueOnce(new Error('away'))
  await link.trigger('click')
  await flushPromises()
  expect(showToast).toHaveBeenCalledWith('用户协议暂未配置', 'warning')
  expect(app.openExternal).not.toHaveBeenCalled()

  vi.mocked(getSiteConfig).mockResolvedValue({ helps: { agreement: 'https://a.example' } })
  await link.trigger('click')
  await flushPromises()
  expect(app.openExternal).toHaveBeenCalledWith('https://a.example')
})
