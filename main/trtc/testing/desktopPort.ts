import { EventEmitter } from 'node:events'
import type { MessagePort } from 'node:worker_threads'
import type { MessagePortMain } from 'electron'

/** Gives one end of a channel within this process the form that the framework gives its ports. */
export function desktopPort(port: MessagePort): MessagePortMain {
  const end = new EventEmitter()
  port.on('close', () => end.emit('close'))
  return Object.assign(end, {
    // From its first listener on, such a port delivers.
    start: () => port.on('message', (data) => end.emit('message', { data, ports: [] })),
    postMessage: (message: unknown) => port.postMessage(message),
    close: () => port.close(),
  }) as unknown as MessagePortMain
}
