import { whenever } from '@vueuse/core'
import { onDeactivated, type Ref, ref } from 'vue'

/**
 * How often an overlay has been opened. Nothing of it is made before the first time; what has the
 * number as its key is put into the page anew each time, above all that was open before.
 * It closes when its page is put aside: it would lie over the next one.
 */
export function useOpenings(open: Ref<boolean>): Readonly<Ref<number>> {
  const openings = ref(open.value ? 1 : 0)
  whenever(open, () => {
    openings.value += 1
  })
  onDeactivated(() => {
    open.value = false
  })
  return openings
}
