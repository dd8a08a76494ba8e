import { onScopeDispose } from 'vue'
import { isNavigationFailure, NavigationFailureType } from 'vue-router'
import { appRouter } from './appRouter'

/** Called whenever somebody gets to a page, also to one that he was on; not when he turned back. */
export function onPageShown(handler: () => void): void {
  const end = appRouter.afterEach((to, from, failure) => {
    if (isNavigationFailure(failure, NavigationFailureType.aborted)) return
    // A page may write into its own address what was chosen there.
    const isKept = !failure && to.path === from.path && history.state.replaced
    if (!isKept) handler()
  })
  onScopeDispose(end)
}
