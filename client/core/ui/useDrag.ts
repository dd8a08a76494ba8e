import { useEventListener } from '@vueuse/core'
import { ref } from 'vue'
import type { Position } from '../storage/storedPosition'

/** Pixels that the pointer travels before a press becomes a drag. */
const threshold = 4

interface DragOptions {
  /** Where the thing is; it can't be dragged until that is known. */
  position: () => Position | undefined
  moveTo: (position: Position) => void
  onDropped: () => void
}

/** Lets the user put something elsewhere by pressing it; a short press stays a click. */
export function useDrag({ position, moveTo, onDropped }: DragOptions) {
  const dragging = ref(false)
  let press: { pointer: Position; thing: Position } | undefined
  let hasJustMoved = false

  function onPointerDown({ button, clientX: x, clientY: y }: PointerEvent): void {
    const thing = position()
    if (button === 0 && thing) press = { pointer: { x, y }, thing }
  }

  useEventListener('pointermove', ({ clientX, clientY }) => {
    if (!press) return
    const x = clientX - press.pointer.x
    const y = clientY - press.pointer.y
    if (!dragging.value && Math.hypot(x, y) < threshold) return
    dragging.value = true
    moveTo({ x: press.thing.x + x, y: press.thing.y + y })
  })

  // The browser would drag the picture or link that the thing has just left.
  useEventListener('dragstart', (event) => press && event.preventDefault())

  function release(): void {
    press = undefined
    if (!dragging.value) return
    dragging.value = false
    hasJustMoved = true
    // The click that ends the drag comes at once, or not at all when the pointer left the thing.
    setTimeout(() => {
      hasJustMoved = false
    })
    onDropped()
  }
  useEventListener('pointerup', release)
  useEventListener('pointercancel', release)

  return {
    dragging,
    onPointerDown,
    /** Whether a click is one, and not the end of a drag. */
    isClick: () => !hasJustMoved,
  }
}
