/*
 * Checks how patches and stored records are laid over whole settings: preferences, account memory,
 * toolbox folders, the voice snapshot and the machine's theme. Most of the tests merge into a
 * known base and compare the entire result, so a field that changes unasked shows up as well. The
 * last two groups go through the payload schemas of the IPC definitions, and so cover what those
 * channels accept.
 */
import { expect, test } from 'vitest'
import { trtcIpc } from '../ipc/TrtcIpc'
import { machineIpc } from '../ipc/UserDataIpc'
import { createDefaultAccountMemory, mergeAccountMemory } from './accountMemorySchema'
import {
  createDefaultPreferences,
  mergePreferences,
  preferencesPatchSchema,
} from './preferencesSchema'
import { createDefaultToolboxConfig, mergeToolboxConfig } from './toolboxConfig'

const defaults = createDefaultPreferences()
/**
 * Two values differ from the defaults, 30 instead of 100 and 10 instead of 80. A merge that
 * wrongly filled in defaults would reset them and be noticed.
 */
const base = mergePreferences(defaults, {
  voice: { inputVolume: 30 },
  notification: { volume: 10 },
})

test('a patch changes only what it names', () => {
  // The unknown field passes this schema and is dropped by it, since only the top level is strict.
  const patch = preferencesPatchSchema.parse({ voice: { inputMode: 'free', unknown: 1 } })
  expect(mergePreferences(base, patch)).toEqual({
    ...base,
    voice: { ...base.voice, inputMode: 'free' },
  })
  // Undefined and null don't erase anything: the field and the section both keep the base's
  // values.
  expect(mergePreferences(base, { voice: { inputMode: undefined }, talent: null })).toEqual(base)
})

// Limits are tried on both sides: 2000 ms is the last delay allowed, 2001 is too long, and a
// volume has to be a whole number. The last row shows that an unknown section fails.
test.each([
  [{ voice: { inputVolume: 100, pushToTalkReleaseDelayMs: 2000 } }, true],
  [{ voice: { pushToTalkReleaseDelayMs: 2001 } }, false],
  [{ notification: { volume: 80.5 } }, false],
  [{ notification: { roomJoinSoundId: 'enter-4', orderSoundId: 'message-15' } }, true],
  [{ notification: { roomJoinSoundId: 'enter-5' } }, false],
  [{ notification: { orderSoundId: 'message-16' } }, false],
  [{ sixth: {} }, false],
])('the patch %o fits: %s', (patch, fits) => {
  expect(preferencesPatchSchema.safeParse(patch).success).toBe(fits)
})

test('stored preferences that break a rule are ignored as a whole', () => {
  // The volume of 150 breaks the limit of 100, so the valid closeBehavior beside it is lost too.
  const stored = { voice: { inputVolume: 150 }, window: { closeBehavior: 'quit' } }
  expect(mergePreferences(defaults, stored)).toEqual(defaults)
})

test('the push-to-talk key of earlier versions is replaced', () => {
  const merged = mergePreferences(base, { voice: { pushToTalkShortcut: 'Alt+Space' } })
  expect(merged.voice.pushToTalkShortcut).toBe('F2')
})

test('account memory takes whole fields, and nothing of a patch that breaks a rule', () => {
  const memory = { ...createDefaultAccountMemory(), recentEmojiIds: ['a', 'b'] }
  // The list of emoji is replaced, not joined: 'a' and 'b' are gone afterwards.
  expect(mergeAccountMemory(memory, { recentEmojiIds: ['c'], unknown: 1 })).toEqual({
    ...memory,
    recentEmojiIds: ['c'],
  })
  // The draft lacks its required fields, such as serviceId, so the valid flag next to it isn't
  // taken either.
  const draft = { clubPlaceOrderDraft: { clubId: 1 }, roomFeedNoticeDismissed: true }
  expect(mergeAccountMemory(memory, draft)).toEqual(memory)
})

test('toolbox settings take texts only', () => {
  const current = { ...createDefaultToolboxConfig(), screenshotDir: '/old', voiceRecordDir: '/v' }
  // An empty text is still a text and clears '/old'. Null and 5 are none, so '/v' and the empty
  // default stay.
  const patch = { screenshotDir: '', voiceRecordDir: null, screenRecordDir: 5 } as object
  expect(mergeToolboxConfig(current, patch)).toEqual({ ...current, screenshotDir: '' })
})

test('a voice snapshot fills in what it lacks and drops what it does not know', () => {
  const apply = trtcIpc.applyVoicePreferences.payload
  expect(apply?.parse({ voiceSnapshot: { inputMode: 'free', unknown: 1 } })).toEqual({
    voiceSnapshot: { ...defaults.voice, inputMode: 'free' },
  })
  // A missing snapshot stays missing; defaults fill only a snapshot that was sent.
  expect(apply?.parse({ skipDevices: true })).toEqual({ skipDevices: true })
  expect(apply?.safeParse({ voiceSnapshot: { inputVolume: 101 } }).success).toBe(false)
})

test.each([
  [undefined, false],
  [{}, true],
  [{ theme: 'dark' }, true],
  [{ theme: 'blue' }, false],
  [{ theme: 'dark', other: 1 }, false],
])('the machine patch %o fits: %s', (patch, fits) => {
  // Were the payload schema missing, the result would be undefined and each row would fail.
  expect(machineIpc.patch.payload?.safeParse(patch).success).toBe(fits)
})
