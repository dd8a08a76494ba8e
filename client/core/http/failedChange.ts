import { tryOnScopeDispose } from '@vueuse/core'
import { singleFlight } from '../session/singleFlight'
import { untilServerAnswers } from './untilServerAnswers'

type Reload = () => unknown

const reloads = new Set<Reload>()

/**
 * For whoever lists what the user can change: a change that fails has met with one made elsewhere,
 * or was made all the same and only its answer got lost. So the list is read again.
 */
export function onFailedChange(reload: Reload): void {
  reloads.add(reload)
  tryOnScopeDispose(() => reloads.delete(reload))
}

/** Once for all that fail together, and only when the server answers again. */
export const tellFailedChange = singleFlight(async () => {
  if (reloads.size === 0) return
  await untilServerAnswers()
  for (const reload of reloads) void reload()
})
