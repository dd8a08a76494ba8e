import { getAppBridge } from '../bridge/appBridge'

/** What stands on the keys of a stored combination; no keyboard has a key named "Meta". */
export function keyCaps(shortcut: string): string[] {
  const isMac = getAppBridge()?.platform === 'darwin'
  const caps: Record<string, string> = isMac ? { Alt: '⌥', Meta: '⌘' } : { Meta: 'Win' }
  return shortcut
    .split('+')
    .filter(Boolean)
    .map((key) => caps[key] ?? key)
}
