import { useEventListener, useResizeObserver } from '@vueuse/core'
import { onMounted, type Ref, shallowRef } from 'vue'
import type { Position } from '@/client/core/storage/storedPosition'
import { useDrag } from '@/client/core/ui/useDrag'
import {
  clampSelfOrderLauncherPosition,
  defaultSelfOrderLauncherPosition,
  loadSelfOrderLauncherPosition,
  saveSelfOrderLauncherPosition,
} from './selfOrderLauncherPosition'

type ElementRef = Readonly<Ref<HTMLElement | null | undefined>>

/** Lets the user put the launcher anywhere in the main window's content area. */
export function useSelfOrderLauncherDrag(elements: {
  /** As much of the page as can be seen. */
  containerRef: ElementRef
  launcherRef: ElementRef
}) {
  const { containerRef, launcherRef } = elements
  const launcherStyle = shallowRef({})
  let position = loadSelfOrderLauncherPosition()
  let isChosen = position !== undefined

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

  const drag = useDrag({
    position: () => position,
    moveTo: place,
    onDropped() {
      isChosen = true
      if (position) saveSelfOrderLauncherPosition(position)
    },
  })

  return { ...drag, launcherStyle, relayout }
}
