import { useEventListener, useResizeObserver } from '@vueuse/core'
import { onMounted, type Ref, ref, shallowRef } from 'vue'
import type { Position } from '@/client/core/storage/storedPosition'
import {
  clampSelfOrderLauncherPosition,
  defaultSelfOrderLauncherPosition,
  loadSelfOrderLauncherPosition,
  saveSelfOrderLauncherPosition,
} from './selfOrderLauncherPosition'

/** Pixels that the pointer travels before a press becomes a drag. */
const dragThreshold = 4

type ElementRef = Readonly<Ref<HTMLElement | null | undefined>>

/** Lets the user put the launcher anywhere in the main window's content area. */
export function useSelfOrderLauncherDrag(elements: {
  /** As much of the page as can be seen. */
  containerRef: ElementRef
  launcherRef: ElementRef
}) {
  const { containerRef, launcherRef } = elements
  const dragging = ref(false)
  const launcherStyle = shallowRef({})
  let position = loadSelfOrderLauncherPosition()
  let isChosen = position !== undefined
  let press: { pointer: Position; launcher: Position } | undefined
  let moved = false

  /** Nothing while the page is put aside. */
  const areaOf = () => containerRef.value?.closest('main')?.getBoundingClientRect()

  function place(wanted: Position): void {
    const area = areaOf()
    if (!area?.width || !area.height) return
    const { offsetWidth, offsetHeight } = launcherRef.value ?? {}
    const size = [offsetWidth || undefined, offsetHeight] as const
    position = clampSelfOrderLauncherPosition(wanted, area.width, area.height, ...size)
    launcherStyle.value = {
      left: `${area.left + position.x}px`,
      top: `${area.top + position.y}px`,
      right: 'auto',
      bottom: 'auto',
    }
  }

  function usualPlace(): Position {
    const area = areaOf()
    const page = containerRef.value?.getBoundingClientRect()
    const overhang = area && page?.width ? Math.max(0, area.right - page.right) : 0
    return defaultSelfOrderLauncherPosition(area?.width ?? 0, undefined, overhang)
  }

  const relayout = () => place(isChosen && position ? position : usualPlace())
  onMounted(relayout)
  // Also when the page is shown again, or the toolbar opens.
  useResizeObserver(containerRef, relayout)
  useEventListener('resize', relayout)

  function onPointerDown({ button, pointerId, clientX, clientY }: PointerEvent): void {
    if (button !== 0 || !position) return
    launcherRef.value?.setPointerCapture(pointerId)
    press = { pointer: { x: clientX, y: clientY }, launcher: position }
    moved = false
  }

  function onPointerMove({ clientX, clientY }: PointerEvent): void {
    if (!press) return
    const x = clientX - press.pointer.x
    const y = clientY - press.pointer.y
    if (!dragging.value && Math.hypot(x, y) < dragThreshold) return
    dragging.value = true
    moved = true
    place({ x: press.launcher.x + x, y: press.launcher.y + y })
  }

  function onPointerUp({ pointerId }: PointerEvent): void {
    const launcher = launcherRef.value
    if (launcher?.hasPointerCapture(pointerId)) launcher.releasePointerCapture(pointerId)
    press = undefined
    if (!dragging.value || !position) return
    dragging.value = false
    isChosen = true
    saveSelfOrderLauncherPosition(position)
  }

  /** Whether a click is one, and not the end of a drag. */
  function consumeLauncherClick(): boolean {
    const isClick = !moved
    moved = false
    return isClick
  }

  return {
    dragging,
    launcherStyle,
    relayout,
    onPointerDown,
    onPointerMove,
    onPointerUp,
    onPointerCancel: onPointerUp,
    consumeLauncherClick,
  }
}
