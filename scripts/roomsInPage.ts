import { createPinia, setActivePinia } from 'pinia'
import { applyForMic } from '@/client/core/api/voice'
import { setAuthToken } from '@/client/core/http/request'
import { usePreferences } from '@/client/core/preferences/preferences'
import { applyMicState } from '@/client/voice/session/micState'
import { syncRoomAudio } from '@/client/voice/session/roomAudio'
import { enterVoiceRoom, leaveVoiceRoom } from '@/client/voice/session/voiceRoomSession'

/** Built into one script of its own, it enters voice rooms in the main window of a running client. */
setActivePinia(createPinia())
setAuthToken(window.AppBridge?.auth.getSessionSync().token)

const enter = (roomId: number) => enterVoiceRoom({ id: `${roomId}`, roomId }, { trtc: true })

const rooms = {
  async speak(roomId: number): Promise<void> {
    await enter(roomId)
    usePreferences().patch({ voice: { inputMode: 'free', micEnabled: true } })
    await syncRoomAudio(applyMicState(await applyForMic({ room_id: roomId })))
  },

  /** Milliseconds until a room is heard, and how many of them the platform's answers took. */
  async timeEntry(roomId: number): Promise<[heard: number, answers: number]> {
    performance.clearResourceTimings()
    const start = performance.now()
    const heard = new Promise<void>((resolve) => {
      const end = window.AppBridge?.trtc.onUserAudioAvailable(({ available }) => {
        if (!available) return
        end?.()
        resolve()
      })
    })
    await Promise.all([enter(roomId), heard])
    const time = performance.now() - start
    const calls = performance.getEntriesByType('resource')
    const answers = calls.filter(({ name }) => name.includes('/voice/'))
    await leaveVoiceRoom()
    return [time, answers.reduce((sum, { duration }) => sum + duration, 0)]
  },

  /**
   * Called before a room's page opens. From `subscribeLast` on, `times` tells how many milliseconds
   * each report of volumes took: who subscribes first hears of it first, and the last one when the
   * page has been drawn anew.
   */
  timeReports() {
    const onReport = window.AppBridge?.trtc.onUserVolumes
    const times: number[] = []
    let begun = 0
    onReport?.(() => {
      begun = performance.now()
    })
    const subscribeLast = () => {
      onReport?.(async () => {
        await null
        times.push(performance.now() - begun)
      })
    }
    return { times, subscribeLast }
  },
}

declare global {
  interface Window {
    rooms: typeof rooms
  }
}
window.rooms = rooms
