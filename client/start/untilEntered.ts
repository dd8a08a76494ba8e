import { loadRouteLocation } from 'vue-router'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { appRouter } from '@/client/core/router/appRouter'
import { cn } from '@/client/core/ui/cn'
import type { AuthSession } from '@/shared/ipc/AuthIpc'

/** The main window's page loads while the user signs in, and has no session until it's entered. */
export async function untilEntered(): Promise<AuthSession> {
  loadAhead()
  const session = await firstSession()
  appRouter.options.history.replace('/')
  return session
}

function firstSession(): Promise<AuthSession> {
  return new Promise((resolve) => {
    const auth = getAppBridge()?.auth
    const end = auth?.onSessionChanged((session) => {
      end?.()
      resolve(session)
    })
    // It may have been entered before it listened.
    const session = auth?.getSessionSync()
    if (session?.token) resolve(session)
  })
}

function loadAhead(): void {
  const loads = [
    import('./mainWindow'),
    import('./WindowOverlays.vue'),
    loadRouteLocation(appRouter.resolve('/')),
  ]
  // Whoever needs it asks for it again.
  for (const load of loads) load.catch(() => undefined)
  // The first call builds a table of all classes.
  cn('p-1')
}

/** The framework tells of a page's first picture only, and that one was empty. */
export async function showWhenDrawn(): Promise<void> {
  await appRouter.isReady()
  requestAnimationFrame(() => setTimeout(() => getAppBridge()?.window.show()))
}
