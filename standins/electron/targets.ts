import { chromium } from './chromium'

type Parameters = Record<string, unknown>

/** One page in Chromium, whether a window shows it or not. */
export interface Target {
  id: string
  send<Result = Parameters>(method: string, parameters?: Parameters): Promise<Result>
  /** Lets a page begin that was held back before its first line. */
  resume(): void
  onEvent(listener: (method: string, parameters: Parameters) => void): void
}

interface TargetInfo {
  targetId: string
  url: string
  title: string
  openerId?: string
}

type Listener = (method: string, parameters: Parameters) => void

const listeners = new Map<string, Listener>()
const targets = new Map<string, Target>()
/** Attached and not yet claimed by the window that waits for them. */
const unclaimed = new Map<string, Target>()
let creating = 0

/** Told of every window that a page opens by itself, before its page begins. */
export const openedByPages: {
  onOpened(target: Target, openerId: string, url: string): void
} = { onOpened: (target) => target.resume() }

chromium.on('event', (method, parameters, session) => {
  if (session) return listeners.get(session)?.(method, parameters)
  if (method === 'Target.attachedToTarget') {
    attach(parameters as unknown as { sessionId: string; targetInfo: TargetInfo })
  }
  if (method === 'Target.detachedFromTarget') {
    const gone = parameters.sessionId as string
    listeners.get(gone)?.('detached', {})
    listeners.delete(gone)
  }
})

function attach({ sessionId, targetInfo }: { sessionId: string; targetInfo: TargetInfo }): void {
  const target: Target = {
    id: targetInfo.targetId,
    send: (method, parameters) => chromium.send(method, parameters, sessionId),
    resume: () => void target.send('Runtime.runIfWaitingForDebugger').catch(() => undefined),
    onEvent: (listener) => listeners.set(sessionId, listener),
  }
  targets.set(target.id, target)
  if (targetInfo.openerId) {
    openedByPages.onOpened(target, targetInfo.openerId, targetInfo.url)
    return
  }
  unclaimed.set(target.id, target)
  releaseStrangers()
}

/** Pages that somebody else opened over the DevTools protocol are left to themselves. */
function releaseStrangers(): void {
  if (creating > 0) return
  for (const stranger of unclaimed.values()) stranger.resume()
  unclaimed.clear()
}

/** Makes a page that waits before its first line. */
export async function createTarget(
  url: string,
  size: { width: number; height: number },
): Promise<Target> {
  creating++
  try {
    await chromium.start()
    const { targetId } = await chromium.send<{ targetId: string }>('Target.createTarget', {
      url,
      newWindow: true,
      ...size,
    })
    const target = unclaimed.get(targetId)
    if (!target) throw new Error('Chromium opened no page')
    unclaimed.delete(targetId)
    return target
  } finally {
    creating--
    releaseStrangers()
  }
}
