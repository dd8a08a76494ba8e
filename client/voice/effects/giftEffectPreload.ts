import { defineStore } from 'pinia'
import { computed, ref } from 'vue'

/** How far the gift animations that are fetched ahead have come. */
export const useGiftEffectPreloadProgress = defineStore('giftEffectPreload', () => {
  const status = ref<'idle' | 'loading' | 'running' | 'done' | 'failed'>('idle')
  const total = ref(0)
  const done = ref(0)

  const visible = computed(() => ['loading', 'running'].includes(status.value))
  const percent = computed(() => {
    if (status.value === 'loading') return 0
    return total.value > 0 ? Math.min(100, Math.round((done.value / total.value) * 100)) : 100
  })
  const progressLabel = computed(() =>
    total.value > 0 ? `${done.value}/${total.value}` : '准备中',
  )

  return { status, total, done, visible, percent, progressLabel }
})
