import { type MaybeComputedElementRef, useIntersectionObserver } from '@vueuse/core'

/**
 * After a failure a paged list loads nothing by itself: the reader asks again by coming back to its
 * end.
 */
export function useRetryAtEnd(
  end: MaybeComputedElementRef,
  loadPage: (force: boolean) => Promise<void>,
): void {
  useIntersectionObserver(
    end,
    ([entry]) => {
      if (entry?.isIntersecting) void loadPage(true)
    },
    { threshold: 0.1 },
  )
}
