/** What a page knows of a key press; a `KeyboardEvent` is one. */
export interface KeyPress {
  key: string
  code: string
  ctrlKey: boolean
  shiftKey: boolean
  altKey: boolean
  metaKey: boolean
}

const modifiers = ['Ctrl', 'Shift', 'Alt', 'Meta']
const modifierPresses = ['Control', 'Shift', 'Alt', 'Meta']

/** A blank and a "+" would be lost between the other keys of a combination's text. */
const writtenOut: Record<string, string> = { ' ': 'Space', '+': 'Plus' }

/**
 * The stored keys that others name differently: the place of the key, which is its `code` in a page
 * and its name in the global keyboard hook, and the accelerator that the system registers.
 */
const otherNames: Record<string, readonly [place: string, accelerator: string]> = {
  Plus: ['Equal', 'Plus'],
  '=': ['Equal', '='],
  '-': ['Minus', '-'],
  ',': ['Comma', ','],
  '.': ['Period', '.'],
  '/': ['Slash', '/'],
  '\\': ['Backslash', '\\'],
  ';': ['Semicolon', ';'],
  "'": ['Quote', "'"],
  '`': ['Backquote', '`'],
  '[': ['BracketLeft', '['],
  ']': ['BracketRight', ']'],
  ArrowUp: ['ArrowUp', 'Up'],
  ArrowDown: ['ArrowDown', 'Down'],
  ArrowLeft: ['ArrowLeft', 'Left'],
  ArrowRight: ['ArrowRight', 'Right'],
  NumpadAdd: ['NumpadAdd', 'numadd'],
  NumpadSubtract: ['NumpadSubtract', 'numsub'],
  NumpadMultiply: ['NumpadMultiply', 'nummult'],
  NumpadDivide: ['NumpadDivide', 'numdiv'],
  NumpadDecimal: ['NumpadDecimal', 'numdec'],
  // The hook has no names for these two, only their numbers.
  Pause: ['3653', 'Pause'],
  ContextMenu: ['3677', 'ContextMenu'],
}

/** The modifiers present, in their fixed order, then the other keys in plain text order. */
export function sortShortcutKeys(keys: string[]): string[] {
  return [
    ...modifiers.filter((modifier) => keys.includes(modifier)),
    ...keys.filter((key) => !modifiers.includes(key)).sort(),
  ]
}

export const parseShortcut = (combination: string): string[] =>
  sortShortcutKeys(
    combination
      .split('+')
      .map((key) => key.trim())
      .filter(Boolean),
  )

export const isModifierPress = ({ key }: Pick<KeyPress, 'key'>): boolean =>
  modifierPresses.includes(key)

export function shortcutKeysFromEvent(press: KeyPress): string[] {
  const flags = [press.ctrlKey, press.shiftKey, press.altKey, press.metaKey]
  const held = modifiers.filter((_modifier, index) => flags[index])
  return isModifierPress(press) ? held : [...held, storedName(press)]
}

/** The text under which a pressed combination is stored, such as "Ctrl+Shift+A". */
export const formatShortcutFromEvent = (press: KeyPress): string =>
  sortShortcutKeys(shortcutKeysFromEvent(press)).join('+')

function storedName({ key, code }: KeyPress): string {
  if (key.length === 1 && code.startsWith('Numpad')) return code
  if (/^[a-z\d]$/i.test(key)) return key.toUpperCase()
  if (writtenOut[key]) return writtenOut[key]
  // A modifier, the keyboard's layout or an input method may have changed the character.
  if (key.length === 1) return nameOfPlace(code) ?? key.toUpperCase()
  return ['Dead', 'Process', 'Unidentified'].includes(key) ? (nameOfPlace(code) ?? code) : key
}

function nameOfPlace(place: string): string | undefined {
  const [, character] = /^(?:Key|Digit)(.)$/.exec(place) ?? []
  return (
    character ??
    Object.keys(otherNames).find((name) => name.length === 1 && otherNames[name]?.[0] === place)
  )
}

/** The name under which the global keyboard hook reports a stored key. */
export const toHookKeyName = (key: string): string => otherNames[key]?.[0] ?? key

/** The combination in the form in which the system registers it. */
export const toAccelerator = (combination: string): string =>
  parseShortcut(combination)
    .map((key) => otherNames[key]?.[1] ?? key.replace(/^Numpad(?=\d$)/, 'num'))
    .join('+')

const namedTypingKey = /^(Space|Plus|Enter|Tab|Backspace|Delete|Arrow.+|Numpad.+)$/

/** Registered for the whole system, such a key could no longer be typed in any program. */
export function isTypingKeyAlone(combination: string): boolean {
  const [key = '', ...further] = parseShortcut(combination).filter((name) => name !== 'Shift')
  return further.length === 0 && (key.length === 1 || namedTypingKey.test(key))
}
