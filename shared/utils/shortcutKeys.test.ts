/*
 * Checks that a shortcut survives its way from a key press to the stored text, and from there to
 * the names that the keyboard hook and the system's accelerators use. Each form is derived from
 * the stored one, so a single row covers the entire path.
 */
import { UiohookKey } from 'uiohook-napi'
import { describe, expect, test } from 'vitest'
import {
  formatShortcutFromEvent,
  isTypingKeyAlone,
  parseShortcut,
  toAccelerator,
  toHookKeyName,
} from './shortcutKeys'

/** `press('Ctrl+Shift', 'A', 'KeyA')` */
const press = (held: string, key: string, code: string) => ({
  key,
  code,
  ctrlKey: held.includes('Ctrl'),
  shiftKey: held.includes('Shift'),
  altKey: held.includes('Alt'),
  metaKey: held.includes('Meta'),
})

describe('a pressed combination keeps its meaning for the page, the hook and the system', () => {
  // Where Shift, Alt or an input method changes the key's text ("!", "å", "Dead", "Process"), the
  // stored name follows the physical code. Keys of the number pad stay apart from their twins: "+"
  // is Plus on one and NumpadAdd on the other.
  test.each([
    ['', 'F2', 'F2', 'F2', 'F2', 'F2'],
    ['Shift+Ctrl', 'A', 'KeyA', 'Ctrl+Shift+A', 'A', 'Ctrl+Shift+A'],
    ['Ctrl', ' ', 'Space', 'Ctrl+Space', 'Space', 'Ctrl+Space'],
    ['Ctrl+Shift', '+', 'Equal', 'Ctrl+Shift+Plus', 'Equal', 'Ctrl+Shift+Plus'],
    ['Ctrl', '=', 'Equal', 'Ctrl+=', 'Equal', 'Ctrl+='],
    ['Ctrl', '+', 'NumpadAdd', 'Ctrl+NumpadAdd', 'NumpadAdd', 'Ctrl+numadd'],
    ['Ctrl', '7', 'Numpad7', 'Ctrl+Numpad7', 'Numpad7', 'Ctrl+num7'],
    ['Shift', '!', 'Digit1', 'Shift+1', '1', 'Shift+1'],
    ['Shift', '<', 'Comma', 'Shift+,', 'Comma', 'Shift+,'],
    ['Alt', 'å', 'KeyA', 'Alt+A', 'A', 'Alt+A'],
    ['Alt', 'Dead', 'KeyE', 'Alt+E', 'E', 'Alt+E'],
    ['Ctrl', 'Process', 'Semicolon', 'Ctrl+;', 'Semicolon', 'Ctrl+;'],
    ['Ctrl', 'Process', 'Space', 'Ctrl+Space', 'Space', 'Ctrl+Space'],
    ['Meta', 'ArrowUp', 'ArrowUp', 'Meta+ArrowUp', 'ArrowUp', 'Meta+Up'],
    ['', 'PageDown', 'PageDown', 'PageDown', 'PageDown', 'PageDown'],
  ])('%s and %s (%s) is stored as %s', (held, key, code, stored, hookName, accelerator) => {
    const combination = formatShortcutFromEvent(press(held, key, code))
    expect(combination).toBe(stored)
    // The main key is the last part, because parsing puts modifiers first.
    expect(toHookKeyName(parseShortcut(combination).at(-1) ?? '')).toBe(hookName)
    // A name that the hook library doesn't list could never match a key.
    expect(Object.keys(UiohookKey)).toContain(hookName)
    expect(toAccelerator(combination)).toBe(accelerator)
  })
})

test('a modifier alone is no key of its own', () => {
  expect(formatShortcutFromEvent(press('Ctrl+Shift', 'Shift', 'ShiftLeft'))).toBe('Ctrl+Shift')
})

// Modifiers come first in a fixed order, other keys follow sorted, and empty parts vanish.
// Lower-case "ctrl" isn't taken for a modifier, so it lands behind "A".
test.each([
  ['Shift+Ctrl+a', ['Ctrl', 'Shift', 'a']],
  [' B + Meta+A ', ['Meta', 'A', 'B']],
  ['ctrl+A', ['A', 'ctrl']],
  [' + + ', []],
])('%o is read as %o', (combination, keys) => {
  expect(parseShortcut(combination)).toEqual(keys)
})

// Shift doesn't stop a key from typing, but Ctrl does; F1 and PrintScreen write nothing by
// themselves.
test.each([
  ['A', true],
  ['Shift+1', true],
  ['Space', true],
  ['Numpad5', true],
  ['Shift+Enter', true],
  ['Ctrl+A', false],
  ['F1', false],
  ['Shift+PrintScreen', false],
])('%s alone is a key that types: %s', (combination, types) => {
  expect(isTypingKeyAlone(combination)).toBe(types)
})
