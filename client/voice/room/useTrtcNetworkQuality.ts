import { computed, ref } from 'vue'
import { pending } from '@/client/core/pending'

/** How good the connection to the room is. Stops by itself with its screen. */
export const useTrtcNetworkQuality = pending(() => ({
  /** The engine's own number: 1 is the best. */
  quality: ref<number>(),
  latencyMs: ref<number>(),
  /** The quality is known. */
  connected: computed(() => false),
  qualityLabel: computed(() => ''),
  latencyLine: computed(() => ''),
  /** For `SignalBars`. */
  activeBarCount: computed(() => 0),
  start(): void {},
  stop(): void {},
}))
