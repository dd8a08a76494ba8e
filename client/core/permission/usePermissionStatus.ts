import { defineStore, storeToRefs } from 'pinia'
import { computed, onMounted, onUnmounted, ref } from 'vue'
import type { PermissionStatus } from '@/shared/ipc/PermissionIpc'
import { getAppBridge } from '../bridge/appBridge'

const usePermissionStore = defineStore('permission', () => {
  const micStatus = ref<PermissionStatus>('unknown')
  const loopbackStatus = ref<PermissionStatus>('unknown')
  const accessibilityGranted = ref(true)

  const micGranted = computed(() => micStatus.value === 'granted')
  /** Capturing the system's sound needs the permission to record the screen. */
  const loopbackGranted = computed(() => !['denied', 'restricted'].includes(loopbackStatus.value))

  return { micStatus, loopbackStatus, accessibilityGranted, micGranted, loopbackGranted }
})

let mountedUsers = 0

/** The permissions that macOS gives or refuses; elsewhere all of them are granted. */
export function usePermissionStatus() {
  onMounted(() => {
    refreshQuietly()
    // The user may come back from the system's settings.
    if (mountedUsers === 0) window.addEventListener('focus', refreshQuietly)
    mountedUsers += 1
  })
  onUnmounted(() => {
    mountedUsers -= 1
    if (mountedUsers === 0) window.removeEventListener('focus', refreshQuietly)
  })

  return {
    isMac: isMac(),
    ...storeToRefs(usePermissionStore()),
    refresh: refreshPermissionStatus,
    requestMicrophone,
    openLoopbackSettings: async () => getAppBridge()?.permission.openSystemAudioSettings(),
    requestAccessibility,
    openAccessibilitySettings: async () => getAppBridge()?.permission.openAccessibilitySettings(),
  }
}

export async function refreshPermissionStatus(): Promise<void> {
  const store = usePermissionStore()
  const permission = isMac() && getAppBridge()?.permission
  if (!permission) {
    store.micStatus = 'granted'
    store.loopbackStatus = 'granted'
    store.accessibilityGranted = true
    return
  }
  const [microphone, systemAudio, accessibility] = await Promise.all([
    permission.getMicrophoneStatus(),
    permission.getSystemAudioStatus(),
    permission.getAccessibilityTrusted(),
  ])
  store.micStatus = microphone.status
  store.loopbackStatus = systemAudio.status
  store.accessibilityGranted = accessibility.trusted
}

const refreshQuietly = () => void refreshPermissionStatus().catch(() => undefined)
const isMac = () => getAppBridge()?.platform === 'darwin'

async function requestMicrophone(): Promise<void> {
  const answer = await getAppBridge()?.permission.requestMicrophone()
  if (answer) usePermissionStore().micStatus = answer.status
}

async function requestAccessibility(): Promise<void> {
  const answer = await getAppBridge()?.permission.requestAccessibility()
  if (answer) usePermissionStore().accessibilityGranted = answer.trusted
}
