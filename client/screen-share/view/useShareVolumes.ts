import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'

/** How loud the user hears what each sharer shares. The engine remembers it, too. */
export const useShareVolumes = defineStore('shareVolumes', () => {
  const volumes = reactive(new Map<string, number>())

  return {
    volumeOf: (userId: string): number => volumes.get(userId) ?? 100,
    setVolume(userId: string, volume: number): void {
      volumes.set(userId, volume)
      getAppBridge()
        ?.trtc.setScreenShareAudioVolume(userId, volume)
        .catch(() => undefined)
    },
  }
})
