import { tryOnScopeDispose } from '@vueuse/core'
import { computed, ref } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { onTrtcEvent } from '@/client/core/trtc/client'

/** From the engine's number, 1 the best, to a word and to `SignalBars`. */
export function networkQualityLabel(quality: number | undefined): string {
  if (quality === undefined) return ''
  if (quality <= 2) return '网络良好'
  return quality <= 4 ? '网络一般' : '网络较差'
}
export function networkQualityBars(quality: number | undefined): number {
  if (quality === undefined) return 0
  const barsUpTo = [4, 4, 3, 2, 2, 1]
  return barsUpTo[Math.max(0, Math.ceil(quality))] ?? 0
}

/** How good the connection to the room is. Stops by itself with its screen. */
export function useTrtcNetworkQuality() {
  const quality = ref<number>()
  const latencyMs = ref<number>()
  let subscriptions: (undefined | (() => void))[] = []

  function forget(): void {
    quality.value = undefined
    latencyMs.value = undefined
  }

  function start(): void {
    if (subscriptions.length > 0) return
    subscriptions = [
      getAppBridge()?.trtc.onNetworkQuality((report) => {
        if ('quality' in report) quality.value = report.quality
        else latencyMs.value = Math.max(0, Math.round(report.rtt))
      }),
      onTrtcEvent(({ type }) => {
        if (type === 'connectionLost' || type === 'roomDisconnected') forget()
      }),
    ]
  }

  function stop(): void {
    for (const end of subscriptions) end?.()
    subscriptions = []
    forget()
  }
  tryOnScopeDispose(stop)

  return {
    quality,
    latencyMs,
    /** The quality is known. */
    connected: computed(() => quality.value !== undefined),
    qualityLabel: computed(() => networkQualityLabel(quality.value)),
    latencyLine: computed(() =>
      latencyMs.value === undefined ? '' : `当前延迟 ${latencyMs.value} ms`,
    ),
    activeBarCount: computed(() => networkQualityBars(quality.value)),
    start,
    stop,
  }
}
