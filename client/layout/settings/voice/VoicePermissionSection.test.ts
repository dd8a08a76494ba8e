// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import VoicePermissionSection from './VoicePermissionSection.vue'

const showToast = vi.hoisted(() => vi.fn())
vi.mock('@/client/core/http/toast', () => ({ showToast }))

test('who has refused the microphone once is shown where to allow it', async () => {
  const status = { status: 'denied' } as const
  installFakeAppBridge({
    platform: 'darwin',
    permission: {
      getMicrophoneStatus: async () => status,
      requestMicrophone: async () => status,
      getSystemAudioStatus: async () => ({ status: 'granted' }),
      getAccessibilityTrusted: async () => ({ trusted: true }),
    },
  })
  const section = mount(VoicePermissionSection, { global: { plugins: [createPinia()] } })
  await flushPromises()
  await section.get('button').trigger('click')
  await flushPromises()
  const hint = '请在「系统设置 → 隐私与安全性 → 麦克风」中允许「澄野」'
  expect(showToast.mock.calls).toEqual([[hint, 'warning']])
})
