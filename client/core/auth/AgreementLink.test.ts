// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getSiteConfig } from '../api/site'
import { installFakeAppBridge } from '../bridge/fakeAppBridge'
import { showToast } from '../http/toast'
import AgreementLink from './AgreementLink.vue'

vi.mock('../api/site')
vi.mock('../http/toast')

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
