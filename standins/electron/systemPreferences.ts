import type * as Electron from 'electron'
import { system } from './system'

export const systemPreferences: Pick<
  Electron.SystemPreferences,
  'askForMediaAccess' | 'getMediaAccessStatus' | 'isTrustedAccessibilityClient'
> = {
  getMediaAccessStatus: (kind: 'microphone' | 'camera' | 'screen') =>
    kind === 'screen' ? system.permissions.screen : system.permissions.microphone,
  askForMediaAccess: async () => system.permissions.microphone === 'granted',
  isTrustedAccessibilityClient: (_prompt: boolean) => system.permissions.accessibility,
}
