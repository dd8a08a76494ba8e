import { createPinia, setActivePinia, storeToRefs } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  createDefaultPreferences,
  mergePreferences,
  type Preferences,
  type PreferencesPatch,
} from '@/shared/settings/preferencesSchema'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'

type Answers = Parameters<typeof installFakeAppBridge>[0]

let stored: Preferences

/** A fresh page beside a desktop process that merges and keeps what it is sent. */
async function openPage({ preferences, ...answers }: Answers = {}) {
  const bridge = installFakeAppBridge({
    preferences: {
      get: async () => stored,
      patch: async (patch) => {
        stored = mergePreferences(stored, patch)
        return stored
      },
      ...preferences,
    },
    ...answers,
  })
  vi.resetModules()
  setActivePinia(createPinia())
  const page = (await import('./preferences')).usePreferences()
  return { ...page, ...storeToRefs(page), bridge }
}

const storedWith = (patch: PreferencesPatch) => mergePreferences(createDefaultPreferences(), patch)
const settle = () => vi.advanceTimersByTimeAsync(300)

function deferred<Answer>() {
  let resolve = (_answer: Answer) => {}
  const promise = new Promise<Answer>((done) => {
    resolve = done
  })
  return { promise, resolve }
}

beforeEach(() => {
  vi.useFakeTimers()
  stored = storedWith({ notification: { volume: 30 } })
})
afterEach(() => {
  vi.useRealTimers()
})

test.each<[string, Answers]>([
  [
    'the shortcut',
    { shortcut: { registerPtt: () => Promise.reject(new Error('invalid shortcut accelerator')) } },
  ],
  ['reading', { preferences: { get: vi.fn().mockRejectedValueOnce(new Error('gone')) } }],
])('a start at which %s fails wipes no stored setting', async (_, answers) => {
  const page = await openPage(answers)
  await page.hydrate()
  expect(page.hydrated.value).toBe(true)

  page.patch({ window: { closeBehavior: 'quit' } })
  await settle()
  expect(stored.notification.volume).toBe(30)
  expect(stored.window.closeBehavior).toBe('quit')
})

test('changes of 300 ms reach the desktop process together, and nothing else does', async () => {
  const page = await openPage()
  await page.hydrate()
  page.patch({ notification: { volume: 40 } })
  page.patch({ voice: { inputVolume: 150 } })
  await vi.advanceTimersByTimeAsync(200)
  page.patch({ notification: { dmFlashEnabled: false } })
  await settle()

  const changes = { notification: { volume: 40, dmFlashEnabled: false } }
  expect(page.bridge.preferences.patch.mock.calls).toEqual([[changes]])
})

test('a change stands against what other windows tell until it is stored', async () => {
  const writing = deferred<Preferences>()
  const page = await openPage({ preferences: { patch: () => writing.promise } })
  await page.hydrate()
  page.ensureSubscription()
  const told = { notification: { volume: 99 }, talent: { grabEnabled: false } }
  const tell = () => page.bridge.emit('preferences', 'onChanged', storedWith(told))

  page.patch({ notification: { volume: 1 } })
  for (const _ of ['waiting', 'on its way']) {
    tell()
    expect(page.preferences.value).toEqual(storedWith({ ...told, notification: { volume: 1 } }))
    await settle()
  }
  writing.resolve(stored)
  await vi.advanceTimersByTimeAsync(0)
  tell()
  expect(page.preferences.value).toEqual(storedWith(told))
})

test('a change made before the user is known is stored as soon as they are', async () => {
  let isEmpty = true
  const page = await openPage({ userContext: { isEmpty: async () => isEmpty } })
  page.patch({ window: { closeBehavior: 'quit' } })
  await page.persistVoiceNow()
  await settle()
  expect(page.bridge.preferences.patch).not.toHaveBeenCalled()

  isEmpty = false
  page.bridge.emit('preferences', 'onChanged', stored)
  await settle()
  expect(stored).toEqual(
    storedWith({ notification: { volume: 30 }, window: { closeBehavior: 'quit' } }),
  )
})

test.each(['hydrate', 'refresh'] as const)('%s keeps a change made meanwhile', async (read) => {
  const reading = deferred<Preferences>()
  const page = await openPage({ preferences: { get: () => reading.promise } })
  const done = page[read]()
  page.patch({ notification: { volume: 77 } })
  reading.resolve(stored)
  await done
  await settle()
  expect(page.preferences.value.notification.volume).toBe(77)
  expect(stored.notification.volume).toBe(77)
})

test('a change that is not to be stored gives way to what other windows choose', async () => {
  const page = await openPage()
  await page.hydrate()
  page.ensureSubscription()
  page.patch({ notification: { volume: 5 } }, { skipPersist: true })
  await settle()
  expect(page.preferences.value.notification.volume).toBe(5)
  expect(page.bridge.preferences.patch).not.toHaveBeenCalled()

  page.bridge.emit('preferences', 'onChanged', storedWith({ notification: { volume: 50 } }))
  expect(page.preferences.value.notification.volume).toBe(50)
})

test('the engine gets the latest of the waiting voice settings', async () => {
  const first = deferred<{ success: boolean }>()
  const applyVoicePreferences = vi.fn().mockReturnValueOnce(first.promise)
  applyVoicePreferences.mockResolvedValue({ success: true })
  const page = await openPage({ trtc: { applyVoicePreferences } })
  const volumes = () =>
    applyVoicePreferences.mock.calls.map(([sent]) => sent.voiceSnapshot.inputVolume)

  page.patch({ voice: { inputVolume: 1 } })
  await vi.advanceTimersByTimeAsync(0)
  page.patch({ voice: { inputVolume: 2 } })
  page.patch({ voice: { inputVolume: 3 } })
  first.resolve({ success: true })
  await vi.advanceTimersByTimeAsync(0)
  expect(volumes()).toEqual([1, 3])

  page.patch({ voice: { inputVolume: 3 } })
  await vi.advanceTimersByTimeAsync(0)
  expect(volumes()).toEqual([1, 3])
})

test('settings that the engine refused are sent again', async () => {
  const applyVoicePreferences = vi.fn(async () => ({ success: false, error: '应用音频设置失败' }))
  const page = await openPage({ trtc: { applyVoicePreferences } })
  for (const _ of ['once', 'again']) {
    page.patch({ voice: { earMonitor: true } })
    await vi.advanceTimersByTimeAsync(0)
  }
  expect(applyVoicePreferences).toHaveBeenCalledTimes(2)
})

test.each<[PreferencesPatch['voice'], { skipDevices: boolean; shortcut: string[] }]>([
  [{ micEnabled: false }, { skipDevices: true, shortcut: [] }],
  [{ inputDeviceId: 'usb' }, { skipDevices: false, shortcut: [] }],
  [{ inputMode: 'free' }, { skipDevices: true, shortcut: ['unregister'] }],
  [{ pushToTalkShortcut: 'Alt+Space' }, { skipDevices: true, shortcut: ['F2'] }],
])('changing %o tells engine and shortcut %o', async (voice, expected) => {
  const shortcut: string[] = []
  const page = await openPage({
    shortcut: {
      registerPtt: async (key) => ({ success: shortcut.push(key) > 0 }),
      unregisterPtt: async () =>
        ({ success: shortcut.push('unregister') > 0 }) as { success: true },
    },
  })
  page.patch({ voice })
  await vi.advanceTimersByTimeAsync(0)
  const applied = page.bridge.trtc.applyVoicePreferences.mock.calls
  expect(applied.map(([options]) => options?.skipDevices)).toEqual([expected.skipDevices])
  expect(shortcut).toEqual(expected.shortcut)
})

test.each([
  ['darwin', 'denied', false],
  ['darwin', 'not-determined', true],
  ['win32', 'denied', true],
] as const)(
  'on %s with system audio %s the loopback stays on: %o',
  async (platform, status, on) => {
    stored = storedWith({ voice: { systemLoopback: true } })
    const page = await openPage({
      platform,
      permission: { getSystemAudioStatus: async () => ({ status }) },
    })
    await page.hydrate()
    await settle()
    expect(stored.voice.systemLoopback).toBe(on)
    const applied = page.bridge.trtc.applyVoicePreferences.mock.calls
    expect(applied.map(([options]) => options?.voiceSnapshot?.systemLoopback)).toEqual([on])
  },
)

test('the microphone closes after the release delay, unless the key is pressed again', async () => {
  const page = await openPage()
  await page.hydrate()
  const holding = () => page.bridge.trtc.setPttHolding.mock.calls.map(([sent]) => sent.holding)
  const key = (event: 'onPttDown' | 'onPttUp') => page.bridge.emit('shortcut', event, undefined)

  key('onPttDown')
  key('onPttUp')
  await vi.advanceTimersByTimeAsync(199)
  key('onPttDown')
  await vi.advanceTimersByTimeAsync(1000)
  expect(holding()).toEqual([true, true])

  key('onPttUp')
  await vi.advanceTimersByTimeAsync(200)
  expect(holding()).toEqual([true, true, false])
})

test.each([
  ['main', 1],
  ['message', 0],
] as const)(
  'in the %s window a change from elsewhere reaches the engine %i times',
  async (role, times) => {
    const page = await openPage({ role })
    page.ensureSubscription()
    await page.refresh()
    page.bridge.emit('preferences', 'onChanged', storedWith({ voice: { aiDenoise: false } }))
    await vi.advanceTimersByTimeAsync(0)
    expect(page.preferences.value.voice.aiDenoise).toBe(false)
    expect(page.bridge.trtc.applyVoicePreferences).toHaveBeenCalledTimes(times)
    expect(page.bridge.shortcut.registerPtt).toHaveBeenCalledTimes(times)
  },
)

test('after a logout nothing of the user is left or written', async () => {
  const page = await openPage()
  await page.hydrate()
  page.patch({ notification: { volume: 5 } })
  page.resetToDefault()
  await settle()
  expect(page.preferences.value).toEqual(createDefaultPreferences())
  expect(page.hydrated.value).toBe(false)
  expect(page.bridge.shortcut.unregisterPtt).toHaveBeenCalled()
  expect(page.bridge.preferences.patch).not.toHaveBeenCalled()
})
