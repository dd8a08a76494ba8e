import { createEventHook } from '@vueuse/core'

const changes = createEventHook<string | undefined>()

/**
 * Something was done elsewhere about an order, or about whatever else a notice may tell of. An order
 * that the user has just paid comes with its number.
 */
export const onOrdersChanged = changes.on
export const tellOrdersChanged = (paidOrderNo?: string) => void changes.trigger(paidOrderNo)
