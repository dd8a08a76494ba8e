import { useEventListener } from '@vueuse/core'
import { onScopeDispose, type Ref } from 'vue'

/** Listeners that open something once the pointer rests on it, and close it once it has gone. */
export function useHoverOpen(open: Ref<boolean>, openDelay: number, closeDelay: number) {
  let timer: ReturnType<typeof setTimeout> | undefined

  function change(to: boolean, delay: number): void {
    clearTimeout(timer)
    timer = setTimeout(() => {
      open.value = to
    }, delay)
  }
  onScopeDispose(() => clearTimeout(timer))

  // Whoever marks a text may well draw past the edge: he leaves when he lets go there.
  let isDrawing = false
  useEventListener('pointerup', () => {
    if (isDrawing) change(false, closeDelay)
    isDrawing = false
  })

  return {
    onPointerenter() {
      isDrawing = false
      change(true, openDelay)
    },
    onPointerleave({ buttons }: PointerEvent) {
      isDrawing = buttons > 0
      if (!isDrawing) change(false, closeDelay)
    },
  }
}
