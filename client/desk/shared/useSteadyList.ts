import { useEventListener } from '@vueuse/core'
import { nextTick, type Ref, type WatchSource, watch } from 'vue'

/**
 * Whatever a refresh adds or removes above the row under the pointer, that row stays where it is: a
 * click must not hit another one. A list that is scrolled is kept in place by the browser already.
 */
export function useSteadyList(area: Readonly<Ref<HTMLElement | null>>, rows: WatchSource): void {
  watch(rows, async () => {
    const row = area.value?.querySelector(':scope > :hover')
    if (!area.value || !row || area.value.scrollTop > 0) return
    const before = row.getBoundingClientRect().top
    await nextTick()
    const shift = row.getBoundingClientRect().top - before
    if (!row.isConnected || !shift) return
    // Nothing can be scrolled above the top, so a gap stands there until the pointer has left.
    if (shift < 0) area.value.style.paddingTop = `${topPaddingOf(area.value) - shift}px`
    else area.value.scrollTop = shift
  })

  useEventListener(area, 'pointerleave', () => area.value?.style.removeProperty('padding-top'))
}

const topPaddingOf = (element: Element) => Number.parseFloat(getComputedStyle(element).paddingTop)
