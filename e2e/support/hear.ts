import type { Page } from 'playwright-core'
import type { AppBridge } from '@/page-bridge/appBridge'

type Namespace = Exclude<keyof AppBridge, 'platform' | 'role' | 'bootstrap'>
type Subscription<Of extends Namespace> = Extract<keyof AppBridge[Of], `on${string}`>

/** Collects what the desktop process pushes to a page from now on. */
export async function hear<Of extends Namespace>(page: Page, of: Of, event: Subscription<Of>) {
  const heard = await page.evaluateHandle(
    ([of, event]) => {
      const heard: unknown[] = []
      const bridge = window.AppBridge as unknown as Record<string, Record<string, Subscribe>>
      bridge[of]?.[event]?.((payload) => heard.push(payload))
      return heard
    },
    [of, event] as const,
  )
  return () => heard.jsonValue()
}

type Subscribe = (callback: (payload: unknown) => void) => void
