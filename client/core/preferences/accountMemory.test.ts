import { createPinia, setActivePinia, storeToRefs } from 'pinia'
import { expect, test, vi } from 'vitest'
import {
  type AccountMemory,
  createDefaultAccountMemory,
  mergeAccountMemory,
} from '@/shared/settings/accountMemorySchema'
import { createDefaultPreferences } from '@/shared/settings/preferencesSchema'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { useAccountMemory } from './accountMemory'

const remembered = { ...createDefaultAccountMemory(), recentEmojiIds: ['1f600'] }

async function openPage(get: () => Promise<AccountMemory>, isEmpty = async () => false) {
  let stored = remembered
  const patch = vi.fn(async (changes: Partial<AccountMemory>) => {
    stored = mergeAccountMemory(stored, changes)
    return stored
  })
  const bridge = installFakeAppBridge({ accountMemory: { get, patch }, userContext: { isEmpty } })
  setActivePinia(createPinia())
  const page = useAccountMemory()
  return { ...page, ...storeToRefs(page), bridge, write: patch, stored: () => stored }
}

test('what is changed before and while the memory is read gets stored with it', async () => {
  const page = await openPage(async () => {
    page.patch({ hqDefaultsApplied: true })
    return remembered
  })
  page.patch({ roomFeedNoticeDismissed: true })
  expect(page.write).not.toHaveBeenCalled()
  await page.hydrate()

  const expected = { ...remembered, roomFeedNoticeDismissed: true, hqDefaultsApplied: true }
  expect(page.memory.value).toEqual(expected)
  expect(page.stored()).toEqual(expected)
})

test('a window that opened before the user was known waits for their memory', async () => {
  let isEmpty = true
  const page = await openPage(
    async () => (isEmpty ? createDefaultAccountMemory() : remembered),
    async () => isEmpty,
  )
  const done = page.hydrate()
  page.patch({ roomFeedNoticeDismissed: true })
  await new Promise((resolve) => setTimeout(resolve))
  expect(page.write).not.toHaveBeenCalled()

  isEmpty = false
  page.bridge.emit('preferences', 'onChanged', createDefaultPreferences())
  await done
  expect(page.memory.value).toEqual({ ...remembered, roomFeedNoticeDismissed: true })
  expect(page.stored()).toEqual(page.memory.value)
})

test('a memory that cannot be read is not overwritten', async () => {
  const page = await openPage(() => Promise.reject(new Error('gone')))
  page.patch({ roomFeedNoticeDismissed: true })
  await page.hydrate()
  expect(page.hydrated.value).toBe(true)
  expect(page.stored()).toEqual({ ...remembered, roomFeedNoticeDismissed: true })
})

test('a change that could not be written is written once more', async () => {
  const page = await openPage(async () => remembered)
  page.write.mockRejectedValueOnce(new Error('busy'))
  page.patch({ roomFeedNoticeDismissed: true })
  await page.hydrate()
  expect(page.write).toHaveBeenCalledTimes(2)
  expect(page.stored().roomFeedNoticeDismissed).toBe(true)
})
