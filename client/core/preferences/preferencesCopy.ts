import { useEventListener } from '@vueuse/core'
import { shallowRef } from 'vue'
import {
  createDefaultPreferences,
  mergePreferences,
  type Preferences,
  type PreferencesPatch,
  type PreferencesSection,
} from '@/shared/settings/preferencesSchema'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { getAppBridge } from '../bridge/appBridge'
import { warn } from './log'
import { userContextOpened } from './userContext'

const persistDelayMs = 300

/** The page's copy of the user's preferences. It is replaced, never changed in place. */
export function preferencesCopy() {
  const preferences = shallowRef(createDefaultPreferences())
  /** Changes of this page that the desktop process hasn't stored yet, the latest last. */
  let unsaved: PreferencesPatch[] = []
  let canPersist = false
  let persistTimer: ReturnType<typeof setTimeout> | undefined
  const inTurn = createSerialQueue()

  void userContextOpened().then(() => {
    canPersist = true
    if (unsaved.length > 0) schedulePersist()
  })

  const withUnsaved = (record: Preferences) => unsaved.reduce(mergePreferences, record)

  /** What the desktop process tells may be older than the changes that are still on their way. */
  function adoptStored(stored: unknown, base = preferences.value): void {
    preferences.value = withUnsaved(mergePreferences(base, stored))
  }

  /** Reads a user's record from scratch: the copy may still be that of the user before. */
  async function loadStored(): Promise<void> {
    try {
      adoptStored(await getAppBridge()?.preferences.get(), createDefaultPreferences())
    } catch (failure) {
      preferences.value = withUnsaved(createDefaultPreferences())
      throw failure
    }
  }

  async function refreshStored(): Promise<void> {
    adoptStored(await getAppBridge()?.preferences.get())
  }

  function changePreferences(patch: PreferencesPatch, isStored = true): void {
    const changed = mergePreferences(preferences.value, patch)
    const fits = changed !== preferences.value
    preferences.value = changed
    if (!isStored || !fits) return
    unsaved = [...unsaved, patch]
    schedulePersist()
  }

  function schedulePersist(): void {
    clearTimeout(persistTimer)
    persistTimer = setTimeout(() => persist('偏好持久化失败'), persistDelayMs)
  }

  const persistNow = () => persist('偏好立即持久化失败')
  // Whoever reloads the page or closes its window right after a choice has made it all the same.
  useEventListener('pagehide', persistNow)

  /** Only what this page has changed: another window may have changed the rest. */
  function persist(failureText: string): Promise<void> {
    clearTimeout(persistTimer)
    return inTurn(async () => {
      const sent = unsaved
      if (!canPersist || sent.length === 0) return
      try {
        await getAppBridge()?.preferences.patch(joined(sent))
        unsaved = unsaved.filter((patch) => !sent.includes(patch))
      } catch (failure) {
        warn(failureText)(failure)
      }
    })
  }

  function forgetPreferences(): void {
    clearTimeout(persistTimer)
    unsaved = []
    preferences.value = createDefaultPreferences()
  }

  return {
    preferences,
    adoptStored,
    loadStored,
    refreshStored,
    changePreferences,
    persistNow,
    forgetPreferences,
  }
}

function joined(patches: PreferencesPatch[]): PreferencesPatch {
  let all: PreferencesPatch = {}
  for (const patch of patches.map(withoutAbsent)) {
    const sections = Object.entries(patch) as [PreferencesSection, object][]
    for (const [name, fields] of sections) {
      all = { ...all, [name]: { ...all[name], ...withoutAbsent(fields) } }
    }
  }
  return all
}
