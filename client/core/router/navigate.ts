import { getAppBridge, isMainWindow } from '../bridge/appBridge'
import { appRouter } from './appRouter'

const withoutHash = (path: string) => path.replace(/^#/, '')

/** Shows a path of the main window, from whichever window. */
export async function navigateToPath(path: string): Promise<void> {
  const target = `/${withoutHash(path).replace(/^\//, '')}`
  if (isMainWindow()) await appRouter.push(target)
  else await getAppBridge()?.window.navigateMain(`#${target}`)
}

/** In the main window: goes where other windows ask it to. */
export function followMainNavigate(): () => void {
  const bridge = isMainWindow() ? getAppBridge() : undefined
  const end = bridge?.window.onMainNavigate((hash) => appRouter.push(withoutHash(hash) || '/'))
  return end ?? (() => undefined)
}
