/*
 * Answers whether the client has microphone, screen capture and accessibility permission, and
 * opens the matching settings. Outside macOS the questions are answered as granted at once and
 * opening does nothing. On macOS a question that fails becomes 'unknown' or false instead of an
 * exception, whereas a failure to open the settings reaches the caller.
 */
import { desktopCapturer, shell, systemPreferences } from 'electron'
import type { PermissionStatus } from '@/shared/ipc/PermissionIpc'
import { listedAppName } from './listedAppName'

const privacySettings = 'x-apple.systempreferences:com.apple.preference.security?Privacy_'
const statuses: string[] = ['granted', 'denied', 'not-determined', 'restricted']

/** What macOS lets the client do. Every other system asks for none of it. */
export class PermissionService {
  readonly #isMac: boolean

  constructor(platform: NodeJS.Platform = process.platform) {
    this.#isMac = platform === 'darwin'
  }

  getMicrophoneStatus(): PermissionStatus {
    if (!this.#isMac) return 'granted'
    try {
      return accessStatus('microphone')
    } catch {
      return 'unknown'
    }
  }

  async requestMicrophone(): Promise<PermissionStatus> {
    if (!this.#isMac) return 'granted'
    try {
      // Electron answers with a boolean here, so the result can't tell 'restricted' from 'denied'.
      return (await systemPreferences.askForMediaAccess('microphone')) ? 'granted' : 'denied'
    } catch {
      return 'unknown'
    }
  }

  /** macOS keeps reporting an old refusal until a restart; a screen that is listed proves it wrong. */
  async getSystemAudioStatus(): Promise<PermissionStatus> {
    if (!this.#isMac) return 'granted'
    try {
      const status = accessStatus('screen')
      // Screens are listed only if the status isn't 'granted' already. A 'denied' with one screen
      // listed becomes 'granted'; with none it stays 'denied'.
      return status === 'granted' || (await canListScreens()) ? 'granted' : status
    } catch {
      return 'unknown'
    }
  }

  async openSystemAudioSettings(): Promise<void> {
    if (this.#isMac) await shell.openExternal(`${privacySettings}ScreenCapture`)
  }

  isAccessibilityTrusted(prompt = false): boolean {
    if (!this.#isMac) return true
    try {
      return systemPreferences.isTrustedAccessibilityClient(prompt)
    } catch {
      return false
    }
  }

  accessibilityAppHint(): string {
    return `请在列表中找到「${listedAppName()}」并勾选`
  }

  async openAccessibilitySettings(): Promise<void> {
    if (this.#isMac) await shell.openExternal(`${privacySettings}Accessibility`)
  }
}

function accessStatus(kind: 'microphone' | 'screen'): PermissionStatus {
  const status = systemPreferences.getMediaAccessStatus(kind)
  // A status outside the four listed ones is narrowed to 'unknown', so callers meet no unexpected
  // value.
  return statuses.includes(status) ? status : 'unknown'
}

async function canListScreens(): Promise<boolean> {
  try {
    const thumbnailSize = { width: 1, height: 1 }
    return (await desktopCapturer.getSources({ types: ['screen'], thumbnailSize })).length > 0
  } catch {
    // A failed listing proves nothing, so the reported status stands.
    return false
  }
}

export const permissionService = new PermissionService()
