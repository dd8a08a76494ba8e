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
  let pointerY = 0
  useEventListener(area, ['pointerover', 'pointermove'], ({ clientY }: PointerEvent) => {
    pointerY = clientY
  })

  function openGap(
    element: HTMLElement,
    side: 'marginTop' | 'paddingTop' | 'paddingBottom',
    size: number,
  ): void {
    element.style[side] = `${Number.parseFloat(getComputedStyle(element)[side]) + size}px`
    gaps.add(element)
  }

  function pushDown(row: HTMLElement, size: number): void {
    const top = topOf(row) + size
    openGap(row, 'marginTop', size)
    // The margin of the row above has gone up in that one.
    openGap(row, 'marginTop', top - topOf(row))
  }

  function closeGaps(): void {
    for (const { style } of gaps) style.margin = style.padding = ''
    gaps.clear()
  }

  /** Gaps that add up would leave nothing to see: one card makes room for the resting pointer. */
  function moveGap(list: HTMLElement, before: Element[], tops: number[]): void {
    closeGaps()
    const isAbove = (place: number) => (tops[place] ?? 0) <= pointerY
    const above = before.findLastIndex((row, place) => isThere(row) && isAbove(place))
    const held = before[above]
    if (held) list.scrollTop += topOf(held) - (tops[above] ?? 0)
    const row = [...list.children].find((child) => {
      const { top, bottom } = child.getBoundingClientRect()
      return top <= pointerY && pointerY < bottom
    })
    if (!(row instanceof HTMLElement)) return
    const formerTop = tops[before.indexOf(row)] ?? 0
    pushDown(row, Math.max(row.offsetHeight, formerTop - topOf(row)))
  }

  watch(rows, async () => {
    const list = area.value
    if (!list) return
    const pointed = list.querySelector(rowUnderPointer)
    const isInGap = gaps.size > 0 && !list.querySelector(':scope > :hover')
    if (!pointed && !isInGap) {
      await nextTick()
      return closeGaps()
    }
    const before = [...list.children]
    const tops = before.map(topOf)
    // By itself the browser would hold on to another row.
    list.style.overflowAnchor = 'none'
    await nextTick()
    if (pointed) keepAway(list, pointed, before, tops)
    else moveGap(list, before, tops)
    // It forgets that row once the list is scrolled.
    const { scrollTop } = list
    list.scrollTop = 0
    list.scrollTop = scrollTop
    list.style.overflowAnchor = ''
  })

  /** Several rows may have gone at once, and all to the end of the list. */
  function keepAway(list: HTMLElement, pointed: Element, before: Element[], tops: number[]): void {
    const place = before.indexOf(pointed)
    const [top = 0, nextTop = top] = tops.slice(place)
    const next = before.slice(place).find(isThere)
    const last = before.findLast(isThere)
    if (next === pointed) hold(list, pointed, top)
    else if (next instanceof HTMLElement) {
      pushDown(next, nextTop - top)
      hold(list, next, nextTop)
    } else if (last) hold(list, last, tops[before.indexOf(last)] ?? 0)
  }

  function hold(list: HTMLElement, row: Element, top: number): void {
    list.scrollTop += topOf(row) - top
    // What is left lies beyond an end of the list.
    const missing = topOf(row) - top
    if (missing < 0) openGap(list, 'paddingTop', -missing)
    if (missing > 0) openGap(list, 'paddingBottom', missing)
    list.scrollTop += topOf(row) - top
  }

  useEventListener(area, 'pointerleave', closeGaps)
}

const isThere = ({ isConnected }: Element) => isConnected
const topOf = (element: Element) => element.getBoundingClientRect().top
