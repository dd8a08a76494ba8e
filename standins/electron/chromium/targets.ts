import { EventEmitter, once } from 'node:events'
import { clientOrigin } from '../road/clientOrigin'
import { chromium, hasDisplay } from './chromium'
import type { Parameters } from './DevToolsPipe'

type Listener = (method: string, parameters: Parameters) => void

/** One page in Chromium, whether a window shows it or not. */
export interface Target {
  id: string
  /** Its first address, when it's known already. */
  url: string
  send<Result = Parameters>(method: string, parameters?: Parameters): Promise<Result>
  /** Lets the page begin, which was held back before its first line. */
  begin(): Promise<unknown>
  onEvent(listener: Listener): void
}

/** What a window shows that isn't told at once what to load. */
export const blankPage = hasDisplay ? `${clientOrigin}/blank` : 'about:blank'

interface Wanted {
  url: string
  width?: number
  height?: number
  /** A page that works for the others and that nobody will ever see. */
  neverShown: boolean
}

const listeners = new Map<string, Listener>()

/** Pages that have come up, until the window that asked for them takes them. */
const arrivals = new Set<Target>()
const news = new EventEmitter()
let opening = 0

/** Told of every window that a page opens by itself. */
export const openedByPages: { receive(target: Target, openerId: string): void } = {
  receive: (target) => target.begin(),
}

chromium.on('event', (method, parameters, session) => {
  if (session) {
    listeners.get(session)?.(method, parameters)
  } else if (method === 'Target.attachedToTarget') {
    const { sessionId, targetInfo } = parameters as unknown as Attachment
    receive(makeTarget(targetInfo, sessionId), targetInfo.openerId)
  } else if (method === 'Target.detachedFromTarget') {
    const gone = parameters.sessionId as string
    listeners.get(gone)?.('detached', {})
    listeners.delete(gone)
  }
})

interface Attachment {
  sessionId: string
  targetInfo: { targetId: string; url: string; openerId?: string }
}

function makeTarget({ targetId, url }: Attachment['targetInfo'], session: string): Target {
  const send: Target['send'] = (method, parameters) => chromium.send(method, parameters, session)
  return {
    id: targetId,
    url,
    send,
    begin: () => send('Runtime.runIfWaitingForDebugger').catch(() => undefined),
    onEvent: (listener) => listeners.set(session, listener),
  }
}

function receive(target: Target, openerId?: string): void {
  if (openerId) {
    openedByPages.receive(target, openerId)
  } else if (opening > 0) {
    arrivals.add(target)
    news.emit('arrival')
  } else {
    // Somebody else who speaks the DevTools protocol has opened it.
    target.begin()
  }
}

async function arrival(isWanted: (target: Target) => boolean): Promise<Target> {
  for (;;) {
    const wanted = [...arrivals].find(isWanted)
    if (wanted && arrivals.delete(wanted)) return wanted
    await once(news, 'arrival')
  }
}

/** Opens a page that waits before its first line. */
export async function openPage({ url, neverShown, width, height }: Wanted): Promise<Target> {
  opening++
  try {
    await chromium.start()
    if (neverShown) return await openHidden()
    if (hasDisplay) return await openAppWindow(url)
    return await create({ url, newWindow: true, width, height })
  } finally {
    opening--
    if (opening === 0) for (const stranger of arrivals) stranger.begin()
  }
}

/** A window without tabs and address bar comes only from a further start of the program. */
async function openAppWindow(address: string): Promise<Target> {
  await chromium.openAppWindow(address)
  return arrival(({ url }) => url === address)
}

let hasReadyWindow = false

/** To be called when a window has something to show. */
export function windowIsReady(): void {
  hasReadyWindow = true
  news.emit('ready window')
}

/**
 * Chromium keeps hidden pages only beside a window. Somebody waits for that one, so it doesn't have
 * to share the start with a page that nobody will see.
 */
async function openHidden(): Promise<Target> {
  if (!hasReadyWindow) await once(news, 'ready window')
  return create({ url: 'about:blank', hidden: true })
}

async function create(page: Parameters): Promise<Target> {
  const { targetId } = await chromium.send<{ targetId: string }>('Target.createTarget', page)
  if (page.hidden) await chromium.send('Target.attachToTarget', { targetId, flatten: true })
  return arrival(({ id }) => id === targetId)
}
