import { useEventListener } from '@vueuse/core'
import { nextTick, type Ref, type WatchSource, watch } from 'vue'

/**
 * Whatever a refresh adds or removes, the row under the pointer stays where it is, and where that
 * row itself has gone no other one moves in: a click must not hit it.
 */
export function useSteadyList(
  area: Readonly<Ref<HTMLElement | null>>,
  rows: WatchSource,
  rowUnderPointer = ':scope > :hover',
): void {
  /** They stay open until the pointer has left. */
  const gaps = new Set<HTMLElement>()

  function openGap(
    element: HTMLElement,
    side: 'marginTop' | 'paddingTop' | 'paddingBottom',
    size: number,
  ): void {
    element.style[side] = `${Number.parseFloat(getComputedStyle(element)[side]) + size}px`
    gaps.add(element)
  }

  watch(rows, async () => {
    const list = area.value
    // In a gap the pointer is over no row: the one below it holds the gap in its place.
    const belowGap = [...gaps].findLast(({ parentElement }) => parentElement === list)
    const pointed = list?.querySelector(rowUnderPointer) ?? belowGap
    if (!list || !pointed) return
    const next = pointed.nextElementSibling
    const top = topOf(pointed)
    const nextTop = next ? topOf(next) : top
    // By itself the browser would hold on to another row.
    list.style.overflowAnchor = 'none'
    await nextTick()
    if (pointed.isConnected) hold(list, pointed, top)
    else if (next instanceof HTMLElement && next.isConnected) {
      const held = topOf(next) + nextTop - top
      openGap(next, 'marginTop', nextTop - top)
      // The margin of the row above has gone up in that one.
      openGap(next, 'marginTop', held - topOf(next))
      hold(list, next, nextTop)
    }
    list.style.overflowAnchor = ''
  })

  function hold(list: HTMLElement, row: Element, top: number): void {
    list.scrollTop += topOf(row) - top
    // What is left lies beyond an end of the list.
    const missing = topOf(row) - top
    if (missing < 0) openGap(list, 'paddingTop', -missing)
    if (missing > 0) openGap(list, 'paddingBottom', missing)
    list.scrollTop += topOf(row) - top
  }

  useEventListener(area, 'pointerleave', () => {
    for (const { style } of gaps) style.cssText = ''
    gaps.clear()
  })
}

const topOf = (element: Element) => element.getBoundingClientRect().top
