import { onScopeDispose } from 'vue'
import { isNavigationFailure, NavigationFailureType } from 'vue-router'
import { appRouter } from './appRouter'

/** Called whenever somebody gets to a page, also to one that he was on; not when he turned back. */
export function onPageShown(handler: () => void): void {
  const end = appRouter.afterEach((_to, _from, failure) => {
    if (!isNavigationFailure(failure, NavigationFailureType.aborted)) handler()
  })
  onScopeDispose(end)
}
