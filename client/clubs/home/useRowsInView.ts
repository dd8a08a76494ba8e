import { useEventListener, useResizeObserver } from '@vueuse/core'
import { computed, type Ref, ref, watch } from 'vue'

type Element = Readonly<Ref<HTMLElement | null | undefined>>

interface Options {
  /** What scrolls; the grid is a part of its content. */
  area: Element
  grid: Element
  cardCount: () => number
  leastCardWidth: number
  mostColumns?: number
  /** In pixels, for a card of that width. */
  cardHeightOf: (width: number) => number
  gap: number
}

/**
 * A long grid of equal cards of which only the rows near the view exist, so that the page stays as
 * quick as at its beginning.
 */
export function useRowsInView(options: Options) {
  const {
    area,
    grid,
    cardCount,
    leastCardWidth,
    mostColumns = Infinity,
    cardHeightOf,
    gap,
  } = options
  const width = ref(0)
  /** What can be seen, from the grid's own top. */
  const top = ref(0)
  const bottom = ref(0)
  /** Drawn above and below the view for quick hands; fewer until they begin to scroll. */
  const spareRows = ref(1)

  function look(): void {
    // A page that is put aside keeps its rows.
    if (!area.value || !grid.value?.isConnected) return
    const view = area.value.getBoundingClientRect()
    const place = grid.value.getBoundingClientRect()
    width.value = place.width
    top.value = view.top - place.top
    bottom.value = view.bottom - place.top
    if (area.value.scrollTop) spareRows.value = 2
  }
  useEventListener(area, 'scroll', look, { passive: true })
  useResizeObserver([area, grid], look)
  // A grid that comes later stands in its columns from its first frame.
  watch(grid, look, { flush: 'post' })

  const columns = computed(() =>
    Math.max(1, Math.min(mostColumns, Math.floor((width.value + gap) / (leastCardWidth + gap)))),
  )
  const cardHeight = computed(() => cardHeightOf((width.value + gap) / columns.value - gap))
  const rowHeight = computed(() => cardHeight.value + gap)
  const firstRow = computed(() =>
    Math.max(0, Math.floor(top.value / rowHeight.value) - spareRows.value),
  )
  const endRow = computed(() => Math.ceil(bottom.value / rowHeight.value) + spareRows.value)

  return {
    firstCard: computed(() => firstRow.value * columns.value),
    endCard: computed(() => endRow.value * columns.value),
    style: computed(() => ({
      display: 'grid',
      gap: `${gap}px`,
      gridTemplateColumns: `repeat(${columns.value}, minmax(0, 1fr))`,
      gridAutoRows: `${cardHeight.value}px`,
      alignContent: 'start',
      height: `${Math.ceil(cardCount() / columns.value) * rowHeight.value}px`,
      paddingTop: `${firstRow.value * rowHeight.value}px`,
    })),
  }
}
