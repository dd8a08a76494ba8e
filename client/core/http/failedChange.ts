import { tryOnScopeDispose } from '@vueuse/core'
import { singleFlight } from '../session/singleFlight'
import { untilServerAnswers } from './untilServerAnswers'

interface List {
  calls: readonly string[]
  reload: () => unknown
}

const lists = new Set<List>()

/**
 * For whoever lists what the user can change by `calls`, named by how their paths begin: a change that
 * fails has met with one made elsewhere, or was made all the same and only its answer got lost. So the
 * list is read again.
 */
export function onFailedChange(calls: readonly string[], reload: () => unknown): void {
  const list = { calls, reload }
  lists.add(list)
  tryOnScopeDispose(() => lists.delete(list))
}

/** Only to those whom the call is about: many may be refused at once, and the server is busy then. */
export function tellRefusedChange(path: string): void {
  for (const { calls, reload } of lists) {
    if (calls.some((call) => path.startsWith(call))) void reload()
  }
}

/** To everybody, once for all that get lost together, and only when the server answers again. */
export const tellLostChange = singleFlight(async () => {
  if (lists.size === 0) return
  await untilServerAnswers()
  for (const { reload } of lists) void reload()
})
