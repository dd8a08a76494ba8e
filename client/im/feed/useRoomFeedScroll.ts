import { useEventListener, useResizeObserver, useTimeoutFn } from '@vueuse/core'
import { computed, onScopeDispose, type Ref, ref, watch } from 'vue'

interface RoomFeedScrollOptions<Item> {
  /** A new list with each change. */
  items: () => readonly Item[]
  /** Rises when the list is replaced. */
  scrollEpoch: () => number
  hasMore: () => boolean
  loadingMore: () => boolean
  onLoadMore: () => void
  isSelfMessage: (item: Item) => boolean
  mentionsSelf: (item: Item) => boolean
}

/** Rows that come or go at once while the reader scrolls: more would hold the page up. */
const step = 6
/** And those of the newest, which have to be there. */
const newest = 24
/** So far beyond what is seen there are rows, in pixels; those twice as far away go. */
const reserve = 600
/** More than so many rows behind, the newest are drawn at once. */
const mostWaiting = 120
/** So near the newest message the reader counts as being there. */
const nearNewest = 80
const nearOldest = 60

/** Rows stay while one has selected text, a voice that plays, an open menu or the keyboard's focus. */
function isHeld(view: HTMLElement): boolean {
  const selection = getSelection()
  const isSelecting = !selection?.isCollapsed && view.contains(selection?.anchorNode ?? null)
  return isSelecting || view.querySelector(inUse) !== null
}
const inUse = '[data-playing], [data-state=open], :focus-visible'

/**
 * Draws the part of a chat that the reader is at; the part slides along as he scrolls or messages
 * come. It counts on a viewport with its rows in one element, laid out by `flex-col-reverse`: the
 * browser then begins at the newest message, stays there while rows grow, and otherwise keeps what is
 * being read in its place, whatever comes and goes around it.
 */
export function useRoomFeedScroll<Item extends { id: string }>(
  viewport: Readonly<Ref<HTMLElement | null>>,
  options: RoomFeedScrollOptions<Item>,
) {
  const from = ref(0)
  const to = ref(0)
  const drawnItems = computed(() => options.items().slice(from.value, to.value))

  const atBottom = ref(true)
  /** What has come since the reader left the newest message. */
  const newCount = ref(0)
  const mentioned = ref(false)
  watch(atBottom, () => {
    newCount.value = 0
    mentioned.value = false
  })

  function drawNewest(): void {
    to.value = options.items().length
    from.value = Math.max(0, to.value - newest)
  }

  function dropFar(view: HTMLElement, above: number, below: number): void {
    if (isHeld(view)) return
    const { top, bottom } = view.getBoundingClientRect()
    const rows = [...(view.firstElementChild?.children ?? [])].map((row) =>
      row.getBoundingClientRect(),
    )
    from.value += rows.filter((row) => row.bottom < top - 2 * reserve).length
    // Were less left than is scrolled, the browser would lose the reader's place.
    const edge = bottom + Math.max(2 * reserve, below - above)
    to.value -= rows.filter((row) => row.top > edge).length
  }

  let frame = 0
  function look(): void {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      if (viewport.value?.clientHeight && slide(viewport.value)) look()
    })
  }
  onScopeDispose(() => cancelAnimationFrame(frame))

  /** For a moment after each step away from the newest message. */
  const { isPending: leaving, start: leave } = useTimeoutFn(() => {}, 300, { immediate: false })
  /** The oldest message when more was asked for last: what has brought none is asked again by the reader only. */
  let askedAbove: string | undefined | null = null
  let lastBelow = 0
  /** True when there may be more to draw. */
  function slide(view: HTMLElement): boolean {
    const below = -view.scrollTop
    const isLeaving = below > lastBelow
    lastBelow = below
    const above = view.scrollHeight - view.clientHeight - below
    const undrawn = options.items().length - to.value
    atBottom.value = below < nearNewest
    if (isLeaving) leave()

    dropFar(view, above, below)
    if (undrawn > 0 && below < reserve) {
      if (atBottom.value && !isLeaving) view.scrollTop = 0
      // Everything that comes is to be seen, however fast it comes.
      const count = atBottom.value ? newest : step
      if (atBottom.value && undrawn > mostWaiting) drawNewest()
      else to.value = Math.min(options.items().length, to.value + count)
      return true
    }
    if (from.value > 0 && above < reserve) {
      from.value = Math.max(0, from.value - step)
      return true
    }
    // The newest messages of a short chat are near the oldest, but nobody has asked for more.
    const isNearOldest = above < (atBottom.value ? 1 : nearOldest)
    const oldest = options.items()[0]?.id
    const isAskedAgain = atBottom.value && oldest === askedAbove
    if (isNearOldest && !isAskedAgain && options.hasMore() && !options.loadingMore()) {
      askedAbove = oldest
      options.onLoadMore()
    }
    return false
  }

  useEventListener(viewport, 'scroll', look, { passive: true })
  // At the oldest message the wheel scrolls nothing, but still asks for more.
  useEventListener(
    viewport,
    'wheel',
    () => {
      askedAbove = null
      look()
    },
    { passive: true },
  )
  useResizeObserver(viewport, look)

  function jumpToBottom(): void {
    atBottom.value = true
    if (options.items().length - to.value > newest) drawNewest()
    if (viewport.value) viewport.value.scrollTop = 0
    look()
  }

  function notifyNewMessage(mentionsMe = false): void {
    if (atBottom.value) return
    newCount.value += 1
    mentioned.value ||= mentionsMe
  }

  drawNewest()
  watch(options.items, (now, before) => {
    keepDrawn(now, before)
    const last = before.at(-1)
    const known = last ? now.findLastIndex(({ id }) => id === last.id) : -1
    const arrived = known < 0 ? [] : now.slice(known + 1)
    for (const item of arrived) notifyNewMessage(options.mentionsSelf(item))
    if (arrived.some(options.isSelfMessage)) jumpToBottom()
    look()
  })
  watch(options.scrollEpoch, jumpToBottom)

  /** Draws the same rows as before, wherever they stand now. */
  function keepDrawn(now: readonly Item[], before: readonly Item[]): void {
    for (let place = from.value; place < to.value; place++) {
      const id = before[place]?.id
      const found = now[place]?.id === id ? place : now.findIndex((item) => item.id === id)
      if (found < 0) continue
      const moved = found - place
      // Older ones take the place of the line that said they were coming.
      from.value = Math.max(0, from.value + (moved > 0 ? moved - step : moved))
      to.value = Math.min(now.length, to.value + moved)
      return
    }
    drawNewest()
  }

  return {
    drawnItems,
    /** At the newest message, and not on the way up: rows that grow late mustn't push him off. */
    resting: computed(() => atBottom.value && !leaving.value),
    showScrollFab: computed(() => !atBottom.value && options.items().length > 0),
    scrollFabLabel: computed(() => {
      if (mentioned.value) return '有人@我'
      return newCount.value ? `${newCount.value} 条新消息` : '回到底部'
    }),
    notifyNewMessage,
    jumpToBottom,
  }
}
