import { tryOnScopeDispose } from '@vueuse/core'
import { nextTick, type Ref, watch } from 'vue'

interface Waiting {
  /** The same one comes only once. */
  key: string
  /** Opens its dialog. */
  show: () => void
}

/** Shows one dialog after the other: new orders before renewals, each in the order they came. */
export function useConfirmationQueue(isOpen: Ref<boolean>) {
  const orders: Waiting[] = []
  const renewals: Waiting[] = []
  let shownKey = ''
  let isChanging = false

  function enqueue(queue: Waiting[], waiting: Waiting): void {
    if (shownKey === waiting.key || queue.some(({ key }) => key === waiting.key)) return
    queue.push(waiting)
    if (!isOpen.value && !isChanging) showNext()
  }

  function showNext(): void {
    isChanging = false
    const next = orders.shift() ?? renewals.shift()
    shownKey = next?.key ?? ''
    next?.show()
  }

  // A dialog that closes and the next one never overlap.
  watch(
    isOpen,
    (open) => {
      if (open) return
      shownKey = ''
      isChanging = true
      void nextTick(showNext)
    },
    { flush: 'sync' },
  )
  tryOnScopeDispose(() => {
    orders.length = 0
    renewals.length = 0
  })

  return {
    addOrder: (waiting: Waiting): void => enqueue(orders, waiting),
    addRenewal: (waiting: Waiting): void => enqueue(renewals, waiting),
  }
}
