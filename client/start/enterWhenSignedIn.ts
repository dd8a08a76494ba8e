import { getAppBridge } from '@/client/core/bridge/appBridge'
import { awaitSignIn } from '@/client/core/http/authToken'
import { appRouter } from '@/client/core/router/appRouter'

/**
 * The main window's page is loaded and drawn while the user signs in. What it asks meanwhile, of
 * the platform or of the desktop process, is answered once it's entered.
 */
export async function enterWhenSignedIn(themeApplied?: Promise<void>): Promise<void> {
  const { dataset } = document.documentElement
  dataset.unseen = ''
  const session = firstSession()
  awaitSignIn(session)
  await Promise.all([session, themeApplied, appRouter.isReady()])
  delete dataset.unseen
  appRouter.options.history.replace('/')
  // The framework tells of a page's first picture only, and that one was nobody's.
  requestAnimationFrame(() => setTimeout(() => getAppBridge()?.window.show()))
}

function firstSession(): Promise<void> {
  return new Promise((resolve) => {
    const auth = getAppBridge()?.auth
    const end = auth?.onSessionChanged(() => {
      end?.()
      resolve()
    })
    // It may have been entered before it listened.
    if (auth?.getSessionSync().token) resolve()
  })
}
