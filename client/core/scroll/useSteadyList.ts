import { useEventListener } from '@vueuse/core'
import { computed, type Ref, shallowRef, watch } from 'vue'

/**
 * A list's rows as they are to be shown; they are the first children of its area. While the pointer is on
 * one of them, that one and all above it keep their places, new ones come below it, and those that are
 * over stay in the list: no click shall hit another row.
 */
export function useSteadyList<Row>(
  area: Readonly<Ref<HTMLElement | null>>,
  rows: () => readonly Row[],
  keyOf: (row: Row) => PropertyKey,
  rowUnderPointer = ':scope > :hover',
) {
  const keyed = (some: readonly Row[]) => some.map((row) => [keyOf(row), row] as const)
  const listed = computed(() => new Map(keyed(rows())))
  const shown = shallowRef(rows())
  const release = () => {
    shown.value = rows()
  }

  watch(listed, (now) => {
    const list = area.value
    const pointed = list?.querySelector(rowUnderPointer)
    // A list that begins anew, for another search, keeps nothing of the old one.
    if (!list || !pointed || !now.size) return release()
    const before = keyed(shown.value)
    const fixed = before.slice(0, [...list.children].indexOf(pointed) + 1)
    // Each row stands where it comes first, and as it comes last.
    shown.value = [...new Map([...fixed, ...now, ...before, ...now]).values()]
  })
  useEventListener(area, 'pointerleave', release)

  return { shown, isOver: (row: Row) => !listed.value.has(keyOf(row)) }
}
