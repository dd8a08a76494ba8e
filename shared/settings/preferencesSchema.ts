/*
 * Defines the shape, limits and defaults of the user's preferences and merges changes into them.
 * The field tables feed one schema per section, and from these come the types, the patch schema
 * and the check of a whole record. A patch is first laid over an existing record section by
 * section, then the result is checked as a whole, so a caller gets either a valid record or the
 * one it already had. Voice preferences can also be checked alone, with gaps filled from the
 * defaults.
 */
import { z } from 'zod'
import { isRecord } from '../utils/isRecord'
import { withoutAbsent } from '../utils/withoutAbsent'
import { messageSoundIds, roomJoinSoundIds } from './soundIds'

/**
 * Whole numbers from 0 to 100, both ends included: 80.5 and 101 fail.
 */
const percent = z.int().min(0).max(100)
const flag = z.boolean()

/**
 * Fields stand here without defaults: a default inside an optional field would be filled into
 * every patch and reset what the patch does not name.
 */
const voiceFields = {
  inputDeviceId: z.string(),
  outputDeviceId: z.string(),
  inputVolume: percent,
  outputVolume: percent,
  aiDenoise: flag,
  audioQuality: z.enum(['speech', 'standard', 'music']),
  systemLoopback: flag,
  loopbackVolume: percent,
  earMonitor: flag,
  earMonitorVolume: percent,
  inputMode: z.enum(['free', 'pushToTalk']),
  pushToTalkShortcut: z.string(),
  pushToTalkReleaseDelayMs: z.int().min(0).max(2000),
  micEnabled: flag,
  speakerEnabled: flag,
  aecEnabled: flag,
  ansEnabled: flag,
  agcEnabled: flag,
  hqModeEnabled: flag,
}

/**
 * Messages, orders and grabbed orders choose from the same list of sounds; only joining a room has
 * a list of its own.
 */
const notificationFields = {
  roomJoinSoundEnabled: flag,
  messageSoundEnabled: flag,
  orderSoundEnabled: flag,
  grabOrderSoundEnabled: flag,
  grabOrderFlashEnabled: flag,
  dmFlashEnabled: flag,
  giftFlashEnabled: flag,
  volume: percent,
  roomJoinSoundId: z.enum(roomJoinSoundIds),
  messageSoundId: z.enum(messageSoundIds),
  orderSoundId: z.enum(messageSoundIds),
  grabOrderSoundId: z.enum(messageSoundIds),
}

const interactionFields = {
  exitRoomBehavior: z.enum(['alwaysAsk', 'floatWindow', 'neverAsk']),
  messageSendMode: z.enum(['enter', 'modifierEnter']),
}

const windowFields = { closeBehavior: z.enum(['ask', 'minimizeToTray', 'quit']) }
const talentFields = { grabEnabled: flag }

const sections = {
  voice: z.object(voiceFields),
  notification: z.object(notificationFields),
  interaction: z.object(interactionFields),
  window: z.object(windowFields),
  talent: z.object(talentFields),
}

export type VoicePreferences = z.infer<typeof sections.voice>
type NotificationPreferences = z.infer<typeof sections.notification>
type InteractionPreferences = z.infer<typeof sections.interaction>
type WindowPreferences = z.infer<typeof sections.window>
type TalentPreferences = z.infer<typeof sections.talent>

export interface Preferences {
  voice: VoicePreferences
  notification: NotificationPreferences
  interaction: InteractionPreferences
  window: WindowPreferences
  talent: TalentPreferences
}

export type PreferencesSection = keyof Preferences
/**
 * Object.keys is typed as plain strings, hence the cast. Merging walks this list, so a section
 * added to the schemas is merged without further code, and a patch's unknown sections are never
 * looked at.
 */
const preferencesSections = Object.keys(sections) as PreferencesSection[]

/**
 * Readonly guards only the five section names, not the fields inside them. Whoever needs a record
 * to change takes a copy from createDefaultPreferences, or a write to one field would alter the
 * defaults for everybody.
 */
export const defaultPreferences: Readonly<Preferences> = {
  voice: {
    inputDeviceId: '',
    outputDeviceId: '',
    inputVolume: 100,
    outputVolume: 100,
    aiDenoise: true,
    audioQuality: 'standard',
    systemLoopback: false,
    loopbackVolume: 100,
    earMonitor: false,
    earMonitorVolume: 50,
    inputMode: 'pushToTalk',
    pushToTalkShortcut: 'F2',
    pushToTalkReleaseDelayMs: 200,
    micEnabled: true,
    speakerEnabled: true,
    aecEnabled: true,
    ansEnabled: true,
    agcEnabled: true,
    hqModeEnabled: false,
  },
  notification: {
    roomJoinSoundEnabled: true,
    messageSoundEnabled: true,
    orderSoundEnabled: true,
    grabOrderSoundEnabled: true,
    grabOrderFlashEnabled: true,
    dmFlashEnabled: true,
    giftFlashEnabled: true,
    volume: 80,
    roomJoinSoundId: 'enter-1',
    messageSoundId: 'message-2',
    orderSoundId: 'message-5',
    grabOrderSoundId: 'message-7',
  },
  interaction: { exitRoomBehavior: 'alwaysAsk', messageSendMode: 'enter' },
  window: { closeBehavior: 'ask' },
  talent: { grabEnabled: true },
}

/**
 * A deep copy, since a spread would still share the section objects with the defaults.
 */
export const createDefaultPreferences = (): Preferences => structuredClone(defaultPreferences)

/** Missing fields take their defaults, unknown ones are dropped, wrong ones fail the record. */
export const voicePreferencesSchema = z.preprocess(
  (value) => (isRecord(value) ? { ...defaultPreferences.voice, ...withoutAbsent(value) } : value),
  sections.voice,
) as unknown as z.ZodType<VoicePreferences, Partial<VoicePreferences>>

const preferencesSchema = z.object(sections)

/**
 * Strict only at the top: an unknown section fails the patch, while an unknown field inside a
 * known section is dropped without an error. Each section and each field may be missing, but a
 * field that is present has to keep its limits.
 */
export const preferencesPatchSchema = z.strictObject({
  voice: sections.voice.partial().optional(),
  notification: sections.notification.partial().optional(),
  interaction: sections.interaction.partial().optional(),
  window: sections.window.partial().optional(),
  talent: sections.talent.partial().optional(),
})

export type PreferencesPatch = z.infer<typeof preferencesPatchSchema>

/** Lays a patch, or a stored record, over a whole record; a result that fails leaves the base. */
export function mergePreferences(base: Preferences, patch: unknown): Preferences {
  // Nothing stored yet, or something that is no record, leaves the base as it is.
  if (!isRecord(patch)) return base

  // Each section becomes a new object, so the change of the shortcut below doesn't reach into the
  // base.
  const merged = Object.fromEntries(
    preferencesSections.map((name) => {
      // A section that is missing, null or otherwise no record counts as empty, and the base's
      // section stays. With { voice: { inputVolume: 30 } } only that volume changes; the rest of
      // voice and the other four sections come from the base.
      const section = patch[name]
      return [name, { ...base[name], ...(isRecord(section) ? withoutAbsent(section) : {}) }]
    }),
  ) as unknown as Preferences

  // Earlier versions used "Alt+Space", which the system keeps for itself.
  if (merged.voice.pushToTalkShortcut === 'Alt+Space') merged.voice.pushToTalkShortcut = 'F2'

  // One wrong field rejects the entire patch, valid fields included. The schema also drops unknown
  // fields here, because a stored record may come this far without having passed the patch schema.
  const checked = preferencesSchema.safeParse(merged)
  return checked.success ? checked.data : base
}
