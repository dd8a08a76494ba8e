import { expect, test } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { keyCaps } from './keyCaps'

test.each([
  ['darwin', 'Ctrl+Alt+Meta+K', 'Ctrl ⌥ ⌘ K'],
  ['win32', 'Ctrl+Alt+Meta+K', 'Ctrl Alt Win K'],
  ['win32', '', ''],
])('on %s the keys of "%s" read "%s"', (platform, shortcut, caps) => {
  installFakeAppBridge({ platform })
  expect(keyCaps(shortcut).join(' ')).toBe(caps)
})
