/*
 * Decides from the held modifiers, the send mode and the system whether a keydown sends the
 * message.
 */
import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { Preferences } from '@/shared/settings/preferencesSchema'

type Key = Pick<KeyboardEvent, 'key' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'>

export function shouldSendByKeydown(
  { key, shiftKey, ctrlKey, metaKey, altKey }: Key,
  mode: Preferences['interaction']['messageSendMode'],
): boolean {
  if (key !== 'Enter' || shiftKey || altKey) return false
  if (mode === 'enter') return !ctrlKey && !metaKey
  const isMac = getAppBridge()?.platform === 'darwin'
  // With both Ctrl and Meta held, neither system sends.
  return isMac ? metaKey && !ctrlKey : ctrlKey && !metaKey
}
