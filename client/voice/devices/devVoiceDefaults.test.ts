import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import { usePreferences } from '@/client/core/preferences/preferences'
import { applyDevVoiceDefaults } from './devVoiceDefaults'

const account = vi.hoisted(() => ({ isDevelopment: false }))
vi.mock('@/client/core/stores/user', () => ({ useUserStore: () => account }))

test('a developer gets high voice quality once and may switch it off', async () => {
  setActivePinia(createPinia())
  const store = usePreferences()
  const isHighQuality = () => store.preferences.voice.hqModeEnabled

  await applyDevVoiceDefaults()
  expect(isHighQuality()).toBe(false)
  expect(useAccountMemory().memory.hqDefaultsApplied).toBe(false)

  account.isDevelopment = true
  await applyDevVoiceDefaults()
  expect(isHighQuality()).toBe(true)

  store.patch({ voice: { hqModeEnabled: false } })
  await applyDevVoiceDefaults()
  expect(isHighQuality()).toBe(false)
})
