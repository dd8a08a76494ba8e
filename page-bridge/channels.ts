import { ipcRenderer } from 'electron'
import type {
  EventChannel,
  OneWayChannel,
  PortChannel,
  RequestChannel,
  SyncChannel,
} from '@/shared/ipc/channel'
import { imIpc } from '@/shared/ipc/ImIpc'

export type Dispose = () => void

/** What the framework puts before the text of a refused call. */
const wrapper = /^Error invoking remote method '[^']*': (?:Error: )?/

type Message<Sent> = undefined extends Sent ? [payload?: Sent] : [payload: Sent]

export async function invoke<Sent, Received, Answer>(
  channel: RequestChannel<Sent, Received, Answer>,
  ...sent: Message<Sent>
): Promise<Answer> {
  try {
    return await ipcRenderer.invoke(channel.name, ...sent)
  } catch (error) {
    // Pages tell a relay failure from one of the IM host's own by the wrapper's text.
    if (channel.name === imIpc.request.name || !(error instanceof Error)) throw error
    throw new Error(error.message.replace(wrapper, ''))
  }
}

/** The page's function for a channel; it takes what the channel's table says. */
export const requestTo =
  <Sent, Received, Answer>(channel: RequestChannel<Sent, Received, Answer>) =>
  (...sent: Message<Sent>): Promise<Answer> =>
    invoke(channel, ...sent)

export function send<Sent, Received>(
  channel: OneWayChannel<Sent, Received>,
  ...sent: Message<Sent>
): void {
  ipcRenderer.send(channel.name, ...sent)
}

/** Hands one end of a message channel to the desktop process. */
export function sendPort<Sent, Received>(
  channel: PortChannel<Sent, Received>,
  payload: Sent,
  port: MessagePort,
): void {
  ipcRenderer.postMessage(channel.name, payload, [port])
}

export function readSync<Answer>(channel: SyncChannel<Answer>): Answer {
  return ipcRenderer.sendSync(channel.name)
}

/** The payload alone reaches the callback, never the event object. */
export function subscribe<Payload>(
  channel: EventChannel<Payload>,
  callback: (payload: Payload) => void,
): Dispose {
  const listener = (_event: unknown, payload: Payload) => callback(payload)
  ipcRenderer.on(channel.name, listener)
  return () => {
    ipcRenderer.removeListener(channel.name, listener)
  }
}

export const subscriptionTo =
  <Payload>(channel: EventChannel<Payload>) =>
  (callback: (payload: Payload) => void): Dispose =>
    subscribe(channel, callback)
