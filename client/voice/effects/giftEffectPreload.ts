import { computed, reactive, toRefs } from 'vue'

/** How far the gift animations that are fetched ahead have come. */
export const giftEffectPreload = reactive({
  status: 'idle' as 'idle' | 'loading' | 'running' | 'done' | 'failed',
  total: 0,
  done: 0,
})

const visible = computed(() => ['loading', 'running'].includes(giftEffectPreload.status))

const percent = computed(() => {
  const { status, total, done } = giftEffectPreload
  if (status === 'loading') return 0
  return total > 0 ? Math.min(100, Math.round((done / total) * 100)) : 100
})

const progressLabel = computed(() => {
  const { total, done } = giftEffectPreload
  return total > 0 ? `${done}/${total}` : '准备中'
})

export const useGiftEffectPreloadProgress = () => ({
  ...toRefs(giftEffectPreload),
  visible,
  percent,
  progressLabel,
})
