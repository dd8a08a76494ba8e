import { tryOnScopeDispose } from '@vueuse/core'
import { onceOnline } from './onceOnline'

/**
 * Of overlapping requests only the newest counts, and none once its screen has gone: any other
 * resolves to nothing, whatever became of it. What `outlivesScreen`, as the chat of a room that floats
 * does, is ended by `drop`.
 */
export function latestOnly({ outlivesScreen = false } = {}) {
  let newest: Promise<unknown> | undefined
  /** What is on its way comes too late. */
  const drop = () => {
    newest = undefined
  }
  let isGone = false
  tryOnScopeDispose(() => {
    isGone = !outlivesScreen
  })

  /** `again` runs once the server is back, for what shows no `ErrorState` when it got no answer. */
  const latest = async <Answer>(
    request: Promise<Answer>,
    again?: () => unknown,
  ): Promise<Answer | undefined> => {
    newest = request
    const counts = () => request === newest && !isGone
    try {
      const answer = await request
      return counts() ? answer : undefined
    } catch (failure) {
      if (!counts()) return
      if (again) onceOnline(failure, () => counts() && again())
      throw failure
    }
  }
  return Object.assign(latest, { drop })
}
