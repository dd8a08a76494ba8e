import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Conf from 'conf'
import { afterEach, expect, test, vi } from 'vitest'
import { app, safeStorage } from '../testing/fakeElectron'
import { AuthTokenStore } from './AuthTokenStore'

vi.mock('electron', () => import('../testing/fakeElectron'))

const path = join(app.getPath(), 'lumora-vovudur-auth.json')
const onDisk = () => readFileSync(path, 'utf8')

afterEach(() => {
  safeStorage.available = true
  new AuthTokenStore().clear()
})

test('a token survives a restart, trimmed and never in the clear', () => {
  new AuthTokenStore().setToken('  secret-token ')
  expect(new AuthTokenStore().getToken()).toBe('secret-token')
  expect(onDisk()).not.toContain('secret-token')

  new AuthTokenStore().setToken('   ')
  expect(new AuthTokenStore().getToken()).toBeNull()
})

test('without secure storage a token lives as long as the process and leaves no older one', () => {
  const store = new AuthTokenStore()
  store.setToken('stored')
  safeStorage.available = false
  store.setToken('unstored')
  expect(store.getToken()).toBe('unstored')
  expect(new AuthTokenStore().getToken()).toBeNull()

  safeStorage.available = true
  expect(new AuthTokenStore().getToken()).toBeNull()
  store.setToken('newest')
  expect(store.getToken()).toBe('newest')
})

test('on a full disk one can still sign in and out', () => {
  new AuthTokenStore().setToken('stored')
  const write = vi.spyOn(Conf.prototype, 'store', 'set').mockImplementation(() => {
    throw new Error('ENOSPC')
  })
  const store = new AuthTokenStore()
  store.clear()
  expect(store.getToken()).toBeNull()
  store.setToken('newer')
  expect(store.getToken()).toBe('newer')
  write.mockRestore()
  expect(new AuthTokenStore().getToken()).toBeNull()
})

test.each(['{"encryptedToken":"bm90IGVuY3J5cHRlZA=="}', '{"encryptedToken":7}', '{"encryp', '[]'])(
  'a damaged store %s reads as no session',
  (text) => {
    new AuthTokenStore().clear()
    writeFileSync(path, text)
    expect(new AuthTokenStore().getToken()).toBeNull()
  },
)
