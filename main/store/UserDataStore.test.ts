/*
 * Runs UserDataStore on real files in a temporary folder that is new for each test. A second `new
 * UserDataStore()` plays the restart of the client: it knows no active user and reads the file
 * afresh. A store opens its file at the first access, so a test prepares a file or a failing disk
 * before that. Disk errors are played by replacing the `store` accessor on Conf's prototype, which
 * reaches the instances that `openJsonStore` makes.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Conf from 'conf'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDefaultAccountMemory } from '@/shared/settings/accountMemorySchema'
import { createDefaultPreferences } from '@/shared/settings/preferencesSchema'
import { createDefaultToolboxConfig } from '@/shared/settings/toolboxConfig'
import { UserDataStore } from './UserDataStore'

let folder: string
// `folder` is read when the path is asked for, by which time `beforeEach` has set it.
vi.mock('electron', () => ({ app: { isPackaged: true, getPath: () => folder } }))

const path = () => join(folder, 'lumora-vovudur-user-data.json')
const stored = () => JSON.parse(readFileSync(path(), 'utf8'))

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'store-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

test('each user has settings of their own, which survive a restart', () => {
  const store = new UserDataStore()
  store.setActiveUser('1001', true)
  store.patchPreferences({ voice: { inputVolume: 30 } })
  // Only one field of `voice` is patched here; the volume of 30 has to outlast it.
  store.patchPreferences({ voice: { inputMode: 'free' } })
  store.patchMemory({ recentEmojiIds: ['a'] })
  store.patchMemory({ roomFeedNoticeDismissed: true })

  store.setActiveUser('1002')
  expect(store.getPreferences()).toEqual(createDefaultPreferences())
  expect(store.isActiveUserDevelopment()).toBe(false)

  const restarted = new UserDataStore()
  expect(restarted.getActiveUserId()).toBeNull()
  restarted.setActiveUser('1001')
  expect(restarted.getPreferences().voice).toMatchObject({ inputVolume: 30, inputMode: 'free' })
  expect(restarted.getMemory()).toMatchObject({
    recentEmojiIds: ['a'],
    roomFeedNoticeDismissed: true,
  })
  // '1002' was never patched: becoming the active user is enough to get a bucket on disk.
  expect(Object.keys(stored().users)).toEqual(['1001', '1002'])
})

test('without a user nothing is stored and the defaults are answered', () => {
  const store = new UserDataStore()
  // Opening the store writes the defaults, so there is a file to compare with.
  store.getToolbox()
  const before = stored()
  expect(store.patchPreferences({ voice: { inputVolume: 30 } })).toEqual(createDefaultPreferences())
  expect(store.patchMemory({ recentEmojiIds: ['a'] })).toEqual(createDefaultAccountMemory())
  expect(stored()).toEqual(before)
})

test('machine and toolbox settings belong to no user', () => {
  const store = new UserDataStore()
  store.patchMachine({ theme: 'dark' })
  store.patchToolbox({ screenshotShortcut: 'Ctrl+A' })
  store.setActiveUser('1001')
  // A field that is there but undefined doesn't erase the stored theme.
  expect(store.patchMachine({ theme: undefined })).toEqual({ theme: 'dark' })
  expect(store.patchToolbox({ screenshotDir: '/s' })).toMatchObject({
    screenshotDir: '/s',
    screenshotShortcut: 'Ctrl+A',
  })
})

test('on a full disk a new user has the defaults', () => {
  // Both the defaults of the new file and the bucket of the new user fail to be written; the two
  // errors are logged, not thrown.
  const write = vi.spyOn(Conf.prototype, 'store', 'set').mockImplementation(() => {
    throw new Error('ENOSPC')
  })
  const store = new UserDataStore()
  store.setActiveUser('1001')
  expect(store.getPreferences()).toEqual(createDefaultPreferences())
  expect(store.getToolbox()).toEqual(createDefaultToolboxConfig())
  write.mockRestore()
  // With the disk working again, the patch creates the bucket that is still missing, and a second
  // store finds it in the file.
  store.patchMemory({ recentEmojiIds: ['a'] })
  expect(new UserDataStore().getUserBucket('1001')?.memory.recentEmojiIds).toEqual(['a'])
})

test.each([
  ['cut off', '{"version": 1, "users": {"10'],
  ['empty', ''],
  ['full of zeros', '\0\0\0\0'],
  ['no record', '"text"'],
])('a file that is %s is set aside and the defaults are used', (_case, text) => {
  // '"text"' is valid JSON, but `parseDocument` refuses it with a SyntaxError of its own, so it
  // takes the same path as text that can't be parsed.
  writeFileSync(path(), text)
  const store = new UserDataStore()
  store.setActiveUser('1001')
  expect(store.getPreferences()).toEqual(createDefaultPreferences())
  expect(stored().version).toBe(1)
  const kept = readdirSync(folder).find((name) => name.includes('damaged'))
  expect(readFileSync(join(folder, kept ?? ''), 'utf8')).toBe(text)
})

test('a file that another program holds for a moment keeps its settings', () => {
  new UserDataStore().patchMachine({ theme: 'dark' })
  // Only the first read fails. EBUSY is no SyntaxError, so the read is tried again and reaches the
  // real getter.
  const read = vi.spyOn(Conf.prototype, 'store', 'get').mockImplementationOnce(() => {
    throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' })
  })
  expect(new UserDataStore().getMachine()).toEqual({ theme: 'dark' })
  read.mockRestore()
})

test('a file that can not be read is left alone, and the defaults hold without it', () => {
  // Root may read every file, but nobody reads a folder.
  mkdirSync(path())
  const store = new UserDataStore()
  // Reading is retried for half a second before the store gives up, so this test takes at least
  // that long.
  expect(store.getToolbox()).toEqual(createDefaultToolboxConfig())
  expect(store.patchMachine({ theme: 'dark' })).toEqual({ theme: 'dark' })
  expect(store.getMachine()).toEqual({ theme: 'dark' })
  // Only a SyntaxError has the file renamed, so no 'damaged' copy appears beside it.
  expect(readdirSync(folder)).toEqual(['lumora-vovudur-user-data.json'])
})
