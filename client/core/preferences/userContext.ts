import { getAppBridge } from '../bridge/appBridge'

/**
 * Resolves when the desktop process has the signed-in user's settings open. Before that it answers
 * defaults and stores nothing.
 */
export function userContextOpened(): Promise<void> {
  const bridge = getAppBridge()
  return new Promise((resolve) => {
    async function look() {
      if (await bridge?.userContext.isEmpty()) return
      end?.()
      resolve()
    }
    // Whoever is switched to has their preferences told to every window.
    const end = bridge?.preferences.onChanged(look)
    void look()
  })
}
