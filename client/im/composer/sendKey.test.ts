/*
 * Presses Enter with different modifiers and checks in which send mode, and on which system, each
 * press sends. Each system's answer needs a bridge installed anew.
 */
import { expect, test } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { shouldSendByKeydown } from './sendKey'

test.each([
  ['Enter', { enter: true }],
  ['Shift+Enter', {}],
  ['Alt+Enter', {}],
  ['Ctrl+Enter', { win32: true }],
  ['Meta+Enter', { darwin: true }],
  ['Ctrl+Meta+Enter', {}],
  ['Ctrl+Shift+Enter', {}],
  ['Meta+Alt+Enter', {}],
  ['Ctrl+a', {}],
])('%s sends by plain Enter, or with a modifier on these systems: %o', (pressed, expected) => {
  // A modifier counts as held when its name stands before a plus: "Ctrl+Meta+Enter" gives both,
  // with "Enter" as the key.
  const holds = (modifier: string) => pressed.includes(`${modifier}+`)
  const key = {
    key: pressed.split('+').at(-1) ?? '',
    shiftKey: holds('Shift'),
    ctrlKey: holds('Ctrl'),
    metaKey: holds('Meta'),
    altKey: holds('Alt'),
  }
  const sendsOn = (platform: 'win32' | 'darwin') => {
    installFakeAppBridge({ platform })
    return shouldSendByKeydown(key, 'modifierEnter')
  }
  const found = {
    enter: shouldSendByKeydown(key, 'enter'),
    win32: sendsOn('win32'),
    darwin: sendsOn('darwin'),
  }
  // Rows name just the cases that send; the others default to false.
  expect(found).toEqual({ enter: false, win32: false, darwin: false, ...expected })
})
