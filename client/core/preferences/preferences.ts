import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import type {
  Preferences,
  PreferencesPatch,
  VoicePreferences,
} from '@/shared/settings/preferencesSchema'
import { getAppBridge, isMainWindow } from '../bridge/appBridge'
import { warn } from './log'
import { preferencesCopy } from './preferencesCopy'
import { followPushToTalkKeys, registerPushToTalk, stopPushToTalk } from './pushToTalk'
import { applyVoice, forgetAppliedVoice } from './voiceApply'

export interface PatchOptions {
  skipPersist?: boolean
  /** For callers that tell the engine themselves. */
  skipVoiceApply?: boolean
}

/** What others hear of the user. */
const sounds = ['micEnabled', 'systemLoopback'] as const

let echoSuppressed = false

/** Preferences that the desktop process tells while the task runs are left aside. */
export async function withPreferenceEchoSuppressed<Result>(
  task: () => Promise<Result>,
): Promise<Result> {
  echoSuppressed = true
  try {
    return await task()
  } finally {
    echoSuppressed = false
  }
}

/** The user's preferences as this page sees them. */
export const usePreferences = defineStore('preferences', () => {
  const copy = preferencesCopy()
  /** Off for now, whatever is stored, until the user switches it on. */
  const hushed = shallowRef<readonly (typeof sounds)[number][]>([])
  const preferences = computed((): Preferences => {
    const stored = copy.preferences.value
    if (hushed.value.length === 0) return stored
    const silence = Object.fromEntries(hushed.value.map((name) => [name, false]))
    return { ...stored, voice: { ...stored.voice, ...silence } }
  })
  const voice = () => preferences.value.voice
  const hydrated = ref(false)
  let subscribed = false

  /** Takes over the signed-in user's preferences and brings engine and shortcut to them. */
  async function hydrate(): Promise<void> {
    forgetAppliedVoice()
    await copy.loadStored().catch(warn('偏好 hydrate 失败'))
    hydrated.value = true

    if (!(await correctLoopbackPermission())) await applyVoice(voice(), true)
    await registerPushToTalk(voice()).catch(warn('偏好 hydrate 失败'))
    followPushToTalkKeys(voice)
  }

  /** macOS can take the permission away while the client isn't running. */
  async function correctLoopbackPermission(): Promise<boolean> {
    const bridge = getAppBridge()
    if (bridge?.platform !== 'darwin' || !voice().systemLoopback) return false
    try {
      const { status } = await bridge.permission.getSystemAudioStatus()
      if (status !== 'denied' && status !== 'restricted') return false
    } catch (failure) {
      warn('校正回环权限失败')(failure)
      return false
    }
    copy.changePreferences({ voice: { systemLoopback: false } })
    await applyVoice(voice(), true)
    return true
  }

  function patch(changes: PreferencesPatch, options: PatchOptions = {}): void {
    copy.changePreferences(changes, !options.skipPersist)
    const { voice: changed = {} } = changes
    // Whoever opens his microphone is heard as he has it set.
    hushed.value = changed.micEnabled
      ? []
      : hushed.value.filter((name) => changed[name] === undefined)
    if (changes.voice && !options.skipVoiceApply) void followVoiceChange(changes.voice)
  }

  /** Silences the user without touching what he has set. */
  function hush(): void {
    const { inputMode, systemLoopback } = copy.preferences.value.voice
    // Whoever talks by key is heard only when he presses it.
    const besideKey = systemLoopback ? (['systemLoopback'] as const) : []
    setHushed(inputMode === 'free' ? sounds : besideKey)
  }

  function setHushed(names: typeof hushed.value): void {
    hushed.value = names
    void applyVoice(voice(), true)
  }

  async function followVoiceChange(changed: Partial<VoicePreferences>): Promise<void> {
    const { inputDeviceId, outputDeviceId, inputMode, pushToTalkShortcut } = changed
    await applyVoice(voice(), (inputDeviceId ?? outputDeviceId) === undefined)
    if ((inputMode ?? pushToTalkShortcut) !== undefined) await followPushToTalkChange()
  }

  const followPushToTalkChange = () =>
    registerPushToTalk(voice()).catch(warn('按键说话快捷键注册失败'))

  function ensureSubscription(): void {
    if (subscribed) return
    subscribed = true
    getAppBridge()?.preferences.onChanged((stored) => {
      if (echoSuppressed) return
      const before = JSON.stringify(voice())
      copy.adoptStored(stored)
      // Engine and shortcut belong to the main window.
      if (!isMainWindow() || JSON.stringify(voice()) === before) return
      void applyVoice(voice(), false)
      void followPushToTalkChange()
    })
  }

  function resetToDefault(): void {
    stopPushToTalk()
    forgetAppliedVoice()
    hushed.value = []
    copy.forgetPreferences()
    hydrated.value = false
  }

  return {
    preferences,
    hydrated,
    isHushed: computed(() => hushed.value.length > 0),
    hush,
    endHush: () => setHushed([]),
    hydrate,
    /** Reads the stored record again; touches neither the engine nor the shortcut. */
    refresh: copy.refreshStored,
    patch,
    persistVoiceNow: copy.persistNow,
    ensureSubscription,
    resetToDefault,
  }
})
