import type * as Electron from 'electron'
import { formatShortcutFromEvent, toAccelerator } from '@/shared/utils/shortcutKeys'
import type { KeyPress } from './road/wire'
import { system } from './system'

const modifiers =
  /^(command|cmd|control|ctrl|commandorcontrol|cmdorctrl|alt|option|altgr|shift|super|meta)$/i
const keys = new RegExp(
  `^([A-Z\\d]|F([1-9]|1\\d|2[0-4])|num(\\d|dec|add|sub|mult|div)|[!-/:-@[-\`{-~]|${[
    'Plus|Space|Tab|Capslock|Numlock|Scrolllock|Backspace|Delete|Insert|Return|Enter|Escape|Esc',
    'Up|Down|Left|Right|Home|End|PageUp|PageDown|PrintScreen',
    'VolumeUp|VolumeDown|VolumeMute|MediaNextTrack|MediaPreviousTrack|MediaStop|MediaPlayPause',
  ].join('|')})$`,
  'i',
)

const registered = new Map<string, () => void>()

/** Throws for a combination that the framework can't read: any modifiers, then one key. */
function requireReadable(accelerator: string): void {
  const parts = accelerator.split('+')
  const key = parts.pop() ?? ''
  if (keys.test(key) && parts.every((part) => modifiers.test(part))) return
  throw new TypeError(
    `Error processing argument at index 0, conversion failure from ${accelerator}`,
  )
}

export const globalShortcut: Pick<Electron.GlobalShortcut, 'register' | 'unregister'> = {
  /** False when the combination belongs to somebody already. */
  register(accelerator: string, callback: () => void): boolean {
    requireReadable(accelerator)
    if (registered.has(accelerator) || system.takenShortcuts.has(accelerator)) return false
    registered.set(accelerator, callback)
    return true
  },
  unregister: (accelerator: string) => void registered.delete(accelerator),
}

/** Chromium hears the keys of its own windows only, so that's where the combinations work. */
export function hearKey({ key, code, control, shift, alt, meta }: KeyPress): void {
  const press = { key, code, ctrlKey: control, shiftKey: shift, altKey: alt, metaKey: meta }
  pressShortcut(toAccelerator(formatShortcutFromEvent(press)))
}

/** Presses a combination for a test; false when nobody listens to it. */
export function pressShortcut(accelerator: string): boolean {
  const callback = registered.get(accelerator)
  callback?.()
  return callback !== undefined
}
