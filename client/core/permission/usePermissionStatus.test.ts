// @vitest-environment happy-dom

import { enableAutoUnmount, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { eventually } from '@/standins/eventually'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'

enableAutoUnmount(afterEach)

async function openPage(platform: string) {
  const bridge = installFakeAppBridge({
    platform,
    permission: {
      getMicrophoneStatus: async () => ({ status: 'denied' }),
      getSystemAudioStatus: async () => ({ status: 'not-determined' }),
      getAccessibilityTrusted: async () => ({ trusted: false }),
    },
  })
  vi.resetModules()
  setActivePinia(createPinia())
  const { usePermissionStatus } = await import('./usePermissionStatus')
  const user = defineComponent({
    setup: () => ({ permissions: usePermissionStatus() }),
    render: () => null,
  })
  return { bridge, mountUser: () => mount(user) }
}

test.each([
  ['darwin', [false, true, false], 1],
  ['win32', [true, true, true], 0],
])(
  'on %s microphone, loopback and accessibility are granted: %o',
  async (platform, granted, reads) => {
    const { bridge, mountUser } = await openPage(platform)
    const { permissions } = mountUser().vm
    await eventually(() => {
      const { micGranted, loopbackGranted, accessibilityGranted } = permissions
      const shown = [micGranted, loopbackGranted, accessibilityGranted].map(({ value }) => value)
      expect(shown).toEqual(granted)
    })
    expect(bridge.permission.getMicrophoneStatus).toHaveBeenCalledTimes(reads)
  },
)

test('statuses are read again on focus while anyone shows them', async () => {
  const { bridge, mountUser } = await openPage('darwin')
  const users = [mountUser(), mountUser()]
  const readsOnFocus = () => {
    bridge.permission.getMicrophoneStatus.mockClear()
    window.dispatchEvent(new Event('focus'))
    return bridge.permission.getMicrophoneStatus.mock.calls.length
  }
  expect(readsOnFocus()).toBe(1)
  users[0]?.unmount()
  expect(readsOnFocus()).toBe(1)
  users[1]?.unmount()
  expect(readsOnFocus()).toBe(0)
})
