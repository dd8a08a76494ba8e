import { tryOnScopeDispose } from '@vueuse/core'

/**
 * Of overlapping requests only the newest counts, and none once its screen has gone: any other
 * resolves to nothing, whatever became of it.
 */
export function latestOnly({ outlivesScreen = false } = {}) {
  let newest: Promise<unknown> | undefined
  let isGone = false
  tryOnScopeDispose(() => {
    isGone = !outlivesScreen
  })

  return async <Answer>(request: Promise<Answer>): Promise<Answer | undefined> => {
    newest = request
    const counts = () => request === newest && !isGone
    try {
      const answer = await request
      return counts() ? answer : undefined
    } catch (failure) {
      if (counts()) throw failure
    }
  }
}
