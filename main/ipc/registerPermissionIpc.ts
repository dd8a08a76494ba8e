import { permissionIpc } from '@/shared/ipc/PermissionIpc'
import { permissionService } from '../permission/PermissionService'
import { serve } from './serve'

export function registerPermissionIpc(): void {
  serve(permissionIpc.getMicrophoneStatus, () => ({
    status: permissionService.getMicrophoneStatus(),
  }))
  serve(permissionIpc.requestMicrophone, async () => ({
    status: await permissionService.requestMicrophone(),
  }))
  serve(permissionIpc.getSystemAudioStatus, async () => ({
    status: await permissionService.getSystemAudioStatus(),
  }))
  serve(permissionIpc.openSystemAudioSettings, () => permissionService.openSystemAudioSettings())
  serve(permissionIpc.getAccessibilityTrusted, () => ({
    trusted: permissionService.isAccessibilityTrusted(),
  }))
  serve(permissionIpc.requestAccessibility, () => ({
    trusted: permissionService.isAccessibilityTrusted(true),
    hint: permissionService.accessibilityAppHint(),
  }))
  serve(permissionIpc.openAccessibilitySettings, () =>
    permissionService.openAccessibilitySettings(),
  )
}
