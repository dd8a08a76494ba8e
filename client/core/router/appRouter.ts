import {
  createMemoryHistory,
  createRouter,
  createWebHashHistory,
  type RouteLocationNormalizedLoaded,
  type RouteLocationRaw,
} from 'vue-router'

declare module 'vue-router' {
  interface RouteMeta {
    /** Which navigation the title bar shows; absent: the main one. */
    titleNav?: 'club' | 'orderRoom'
    /** The page fills the main surface instead of a centred column. */
    fullWidthContent?: boolean
    hideRightSidebar?: boolean
    /** Where the title bar's back button leads; nothing: home. */
    resolveBackRoute?: (current: RouteLocationNormalizedLoaded) => RouteLocationRaw | undefined
  }
}

/** Serves every window; the page start-up fills it with the screens. Tests may run without a page. */
export const appRouter = createRouter({
  history: globalThis.location ? createWebHashHistory('./') : createMemoryHistory(),
  routes: [],
})
