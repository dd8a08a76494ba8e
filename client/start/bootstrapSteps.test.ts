// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getCurrentUserInfo } from '@/client/core/api/user'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { useTheme } from '@/client/core/theme/useTheme'
import { bootstrapSteps } from './bootstrapSteps'

vi.mock('@/client/core/api/user')

test('the profile opens the settings of its user, and the stored theme is shown', async () => {
  const { userContext } = installFakeAppBridge({
    role: 'main',
    machine: { get: async () => ({ theme: 'dark' }) },
  })
  setActivePinia(createPinia())
  vi.mocked(getCurrentUserInfo).mockResolvedValue({ uid: 7, is_dev: true })

  await bootstrapSteps()
    .find(({ blocking }) => blocking)
    ?.run()
  expect(userContext.switch).toHaveBeenCalledWith('7', true)
  expect(useTheme().theme).toBe('dark')
})
