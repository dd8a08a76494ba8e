import { shallowRef } from 'vue'
import {
  createDefaultPreferences,
  mergePreferences,
  type PreferencesPatch,
  type PreferencesSection,
} from '@/shared/settings/preferencesSchema'
import { getAppBridge } from '../bridge/appBridge'
import { warn } from './log'

const persistDelayMs = 300

/** The page's copy of the user's preferences. It is replaced, never changed in place. */
export function preferencesCopy() {
  const preferences = shallowRef(createDefaultPreferences())
  /** While false, the copy is made of defaults: written whole, it would wipe the stored record. */
  let storedRecordKnown = false
  /** Changes of this page that no write has stored yet. */
  let unsaved: PreferencesPatch = {}
  let persistTimer: ReturnType<typeof setTimeout> | undefined
  let runningWrites = 0

  /** While a change is still on its way, what the desktop process tells is out of date. */
  const isPersisting = () => persistTimer !== undefined || runningWrites > 0

  function adoptStored(stored: unknown, base = preferences.value): void {
    preferences.value = mergePreferences(mergePreferences(base, stored), unsaved)
    storedRecordKnown = true
  }

  /** Reads a user's record from scratch: the copy may still be that of the user before. */
  async function loadStored(): Promise<void> {
    storedRecordKnown = false
    try {
      adoptStored(await getAppBridge()?.preferences.get(), createDefaultPreferences())
    } catch (failure) {
      preferences.value = mergePreferences(createDefaultPreferences(), unsaved)
      throw failure
    }
  }

  async function refreshStored(): Promise<void> {
    if (!isPersisting()) adoptStored(await getAppBridge()?.preferences.get())
  }

  function changePreferences(patch: PreferencesPatch, isStored = true): void {
    const changed = mergePreferences(preferences.value, patch)
    const fits = changed !== preferences.value
    preferences.value = changed
    if (!isStored) return
    if (fits) noteUnsaved(patch)
    clearTimeout(persistTimer)
    persistTimer = setTimeout(() => persist('偏好持久化失败'), persistDelayMs)
  }

  function noteUnsaved(patch: PreferencesPatch): void {
    const sections = Object.entries(patch) as [PreferencesSection, object][]
    for (const [name, fields] of sections) {
      unsaved = { ...unsaved, [name]: { ...unsaved[name], ...fields } }
    }
  }

  const persistNow = () => persist('偏好立即持久化失败')

  async function persist(failureText: string): Promise<void> {
    clearTimeout(persistTimer)
    persistTimer = undefined
    const sent = unsaved
    runningWrites++
    try {
      await getAppBridge()?.preferences.patch(storedRecordKnown ? preferences.value : sent)
      if (unsaved === sent) unsaved = {}
    } catch (failure) {
      warn(failureText)(failure)
    } finally {
      runningWrites--
    }
  }

  function forgetPreferences(): void {
    clearTimeout(persistTimer)
    persistTimer = undefined
    unsaved = {}
    storedRecordKnown = false
    preferences.value = createDefaultPreferences()
  }

  return {
    preferences,
    isPersisting,
    adoptStored,
    loadStored,
    refreshStored,
    changePreferences,
    persistNow,
    forgetPreferences,
  }
}
