/*
 * Checks the order in which queued dialogs are shown as the open one is closed.
 */
import { expect, test } from 'vitest'
import { nextTick, ref } from 'vue'
import { useConfirmationQueue } from './useConfirmationQueue'

test('new orders come before renewals, each once, and never while another dialog is open', async () => {
  const isOpen = ref(false)
  const shown: string[] = []
  const queue = useConfirmationQueue(isOpen)
  const dialogOf = (key: string) => ({
    key,
    // Opens as a real dialog would, which holds back the rest of the queue.
    show: () => {
      shown.push(key)
      isOpen.value = true
    },
  })
  queue.addRenewal(dialogOf('renewal 1'))
  queue.addRenewal(dialogOf('renewal 1'))
  queue.addRenewal(dialogOf('renewal 2'))
  queue.addOrder(dialogOf('order 1'))
  queue.addOrder(dialogOf('order 2'))
  queue.addOrder(dialogOf('order 2'))
  expect(shown).toEqual(['renewal 1'])

  isOpen.value = false
  queue.addOrder(dialogOf('order 3'))
  // Closing takes effect only with the next tick, so order 3 still joins the queue in time.
  expect(shown).toHaveLength(1)
  await nextTick()
  // Five rounds for the three dialogs left show that nothing comes twice.
  for (let closed = 0; closed < 5; closed++) {
    isOpen.value = false
    await nextTick()
  }
  expect(shown).toEqual(['renewal 1', 'order 1', 'order 2', 'order 3', 'renewal 2'])

  // A key that was shown and closed may come again.
  queue.addOrder(dialogOf('order 1'))
  expect(shown).toHaveLength(6)
})
