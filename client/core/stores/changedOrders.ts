import { createEventHook } from '@vueuse/core'

const changes = createEventHook<string | undefined>()

/**
 * For whoever lists orders: something was done about one elsewhere. An order that the user has just
 * paid comes with its number.
 */
export const onOrdersChanged = changes.on
export const tellOrdersChanged = (paidOrderNo?: string) => void changes.trigger(paidOrderNo)
