import { useEventListener } from '@vueuse/core'
import { nextTick, onActivated, type Ref } from 'vue'

/** Gives a list on a kept-alive page its place back, which it loses while it's put aside. */
export function useKeepAliveScrollRestore(element: Readonly<Ref<HTMLElement | null | undefined>>) {
  let saved = 0

  useEventListener(
    element,
    'scroll',
    () => {
      if (element.value?.isConnected) saved = element.value.scrollTop
    },
    { passive: true },
  )

  onActivated(async () => {
    await nextTick()
    if (!element.value || element.value.scrollTop === saved) return
    element.value.scrollTop = saved
    // What follows the list, such as the next page's loading, must see where it is now.
    element.value.dispatchEvent(new Event('scroll'))
  })

  return {
    reset() {
      saved = 0
    },
  }
}
