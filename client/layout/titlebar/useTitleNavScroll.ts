import { useEventListener, useResizeObserver } from '@vueuse/core'
import { nextTick, type Ref, ref, watch } from 'vue'
import { useRoute } from 'vue-router'

const step = 120

/** The navigation has no scroll bar; arrows say that there is more to either side. */
export function useTitleNavScroll(navigation: Readonly<Ref<HTMLElement | null>>) {
  const route = useRoute()
  const canScrollLeft = ref(false)
  const canScrollRight = ref(false)

  function updateScrollState(): void {
    const { scrollLeft = 0, scrollWidth = 0, clientWidth = 0 } = navigation.value ?? {}
    canScrollLeft.value = scrollLeft > 1
    canScrollRight.value = scrollLeft < scrollWidth - clientWidth - 1
  }

  const scrollBy = (left: number) => navigation.value?.scrollBy({ left, behavior: 'smooth' })

  useEventListener(navigation, 'scroll', updateScrollState, { passive: true })
  // It tells of the first layout too, and doesn't hold up the window's first picture.
  useResizeObserver(navigation, updateScrollState)
  watch(
    () => route.fullPath,
    () => nextTick(updateScrollState),
  )

  return {
    canScrollLeft,
    canScrollRight,
    scrollLeft: () => scrollBy(-step),
    scrollRight: () => scrollBy(step),
  }
}
