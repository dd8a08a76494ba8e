import { request } from './channel'

export type PermissionStatus = 'granted' | 'denied' | 'not-determined' | 'restricted' | 'unknown'

interface StatusAnswer {
  status: PermissionStatus
}

export const permissionIpc = {
  getMicrophoneStatus: request<StatusAnswer>()('permission:get-microphone-status'),
  requestMicrophone: request<StatusAnswer>()('permission:request-microphone'),
  getSystemAudioStatus: request<StatusAnswer>()('permission:get-system-audio-status'),
  openSystemAudioSettings: request()('permission:open-system-audio-settings'),
  getAccessibilityTrusted: request<{ trusted: boolean }>()('permission:get-accessibility-trusted'),
  requestAccessibility: request<{ trusted: boolean; hint: string }>()(
    'permission:request-accessibility',
  ),
  openAccessibilitySettings: request()('permission:open-accessibility-settings'),
}
