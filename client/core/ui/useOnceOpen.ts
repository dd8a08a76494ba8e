import { whenever } from '@vueuse/core'
import { type Ref, ref } from 'vue'

/** Whether an overlay has ever been open: nothing of it is made before, and it's kept for the next time. */
export function useOnceOpen(open: Readonly<Ref<boolean>>): Readonly<Ref<boolean>> {
  const onceOpen = ref(open.value)
  whenever(open, () => {
    onceOpen.value = true
  })
  return onceOpen
}
