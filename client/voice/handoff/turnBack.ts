import { tryOnScopeDispose } from '@vueuse/core'
import {
  isNavigationFailure,
  NavigationFailureType,
  type RouteLocationNormalized,
  useRouter,
} from 'vue-router'
import { appRouter } from '@/client/core/router/appRouter'

/** Whoever asks for the page that he is on wants to stay there. */
const isWishToStay = (failure: unknown) =>
  isNavigationFailure(failure, NavigationFailureType.duplicated)

/** For a question about the way out, which is idle once the user has gone elsewhere or stays. */
export const onNavigated = (handler: () => void): (() => void) =>
  appRouter.afterEach((_to, _from, failure) => {
    if (!failure || isWishToStay(failure)) handler()
  })

/**
 * For a page that gives its room away before it is left: `takeBack` runs once the way out is given
 * up. Answers what the page calls with each place that the user wants to go to.
 */
export function useTurnBack(takeBack: () => void): (to: RouteLocationNormalized) => void {
  let goal: RouteLocationNormalized | undefined
  tryOnScopeDispose(
    useRouter().afterEach((to, _from, failure) => {
      const wantsToStay = isWishToStay(failure)
      if (wantsToStay || to === goal) goal = undefined
      if (failure && !wantsToStay && !goal) takeBack()
    }),
  )
  return (to) => {
    goal = to
  }
}
