import {
  BrowserWindow,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  ipcMain,
  type MessagePortMain,
} from 'electron'
import { buildSettings } from '@/shared/buildSettings'
import type {
  ChannelRules,
  OneWayChannel,
  PortChannel,
  Refusal,
  RequestChannel,
  SyncChannel,
} from '@/shared/ipc/channel'
import { errorText } from '@/shared/utils/errorText'
import { windowRoles } from '@/shared/windowRole'
import { entryOf, roleOf } from '../windows/openWindows'

type Event = IpcMainEvent | IpcMainInvokeEvent

const clientWindows = windowRoles.filter((role) => role !== 'web')

type Admission<Received> =
  | { admitted: true; payload: Received; caller: BrowserWindow }
  | { admitted: false; refusal: Refusal }

/** The window whose page sent a message, told by the framework and not by the page. */
function callerWindow(event: Event): BrowserWindow | null {
  return BrowserWindow.fromWebContents(event.sender)
}

function mayCall(from: ChannelRules<unknown, unknown>['from'], event: Event): boolean {
  // The origin is the browser's word, and counts only as a whole.
  if (from === 'platformPages') {
    return buildSettings.webPageOrigins.includes(event.senderFrame?.origin ?? '')
  }
  const role = roleOf(callerWindow(event))
  return role !== null && (from ?? clientWindows).includes(role)
}

/** First who is calling, then what was sent. */
function admit<Sent, Received>(
  channel: ChannelRules<Sent, Received>,
  event: Event,
  sent: unknown,
): Admission<Received> {
  const caller = callerWindow(event)
  if (!caller || !mayCall(channel.from, event)) {
    const refusal = (!caller && channel.unidentified) || channel.denied || '当前窗口无权调用'
    return { admitted: false, refusal }
  }
  if (!channel.payload) return { admitted: true, payload: undefined as Received, caller }

  const checked = channel.payload.safeParse(sent)
  if (checked.success) return { admitted: true, payload: checked.data, caller }
  const message = checked.error.issues[0]?.message ?? 'invalid payload'
  return { admitted: false, refusal: channel.refusal ?? message }
}

/** Answers a request channel. A throw rejects the page's call with the error's text. */
export function serve<Sent, Received, Answer>(
  channel: RequestChannel<Sent, Received, Answer>,
  handler: (payload: Received, caller: BrowserWindow) => Answer | Promise<Answer>,
): void {
  const answer = (event: Event, sent: unknown) => {
    const admission = admit(channel, event, sent)
    if (admission.admitted) return handler(admission.payload, admission.caller)
    if (typeof admission.refusal === 'string') throw new Error(admission.refusal)
    return admission.refusal.answer
  }
  ipcMain.handle(channel.name, (event, sent) => {
    const entry = entryOf(callerWindow(event))
    return entry ? entry.then(() => answer(event, sent)) : answer(event, sent)
  })
}

/** Hears a one-way channel; what may not be sent is dropped. */
export function hear<Sent, Received>(
  channel: OneWayChannel<Sent, Received>,
  handler: (payload: Received, caller: BrowserWindow) => void,
): void {
  ipcMain.on(channel.name, (event, sent) => {
    const admission = admit(channel, event, sent)
    if (admission.admitted) handler(admission.payload, admission.caller)
  })
}

/** Answers a read for which the page stands still. */
export function serveSync<Answer>(
  channel: SyncChannel<Answer>,
  handler: (caller: BrowserWindow | null) => Answer,
): void {
  ipcMain.on(channel.name, (event) => {
    event.returnValue = handler(callerWindow(event))
  })
}

/**
 * Takes over a message port. What goes wrong is told on the port, which then closes; `fallback`
 * stands in for a failure without a text.
 */
export function servePort<Sent, Received>(
  channel: PortChannel<Sent, Received>,
  fallback: string,
  handler: (payload: Received, port: MessagePortMain) => void,
): void {
  ipcMain.on(channel.name, (event, sent) => {
    const [port] = event.ports
    if (!port) return
    try {
      const admission = admit(channel, event, sent)
      if (!admission.admitted) throw new Error(String(admission.refusal))
      handler(admission.payload, port)
    } catch (error) {
      try {
        port.postMessage({ type: 'error', error: errorText(error, fallback) })
        port.close()
      } catch {
        // Nobody is left to tell.
      }
    }
  })
}
