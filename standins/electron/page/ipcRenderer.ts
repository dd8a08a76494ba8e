import type * as Electron from 'electron'
import { carry } from './ports'
import { ask, onLoss, onMessage, tell } from './socket'

type Listener = (event: Electron.IpcRendererEvent, ...args: unknown[]) => void

const listeners = new Map<string, Listener[]>()
const calls = new Map<number, { resolve(value: unknown): void; refuse(text: string): void }>()
let lastCall = 0

onMessage((message) => {
  if (message.kind === 'push') {
    const event = { ports: [] } as unknown as Electron.IpcRendererEvent
    for (const listener of [...(listeners.get(message.channel) ?? [])]) {
      listener(event, ...message.args)
    }
  } else if (message.kind === 'answer' || message.kind === 'refusal') {
    const call = calls.get(message.id)
    calls.delete(message.id)
    if (message.kind === 'answer') call?.resolve(message.value)
    else call?.refuse(message.error)
  }
})

onLoss(() => {
  for (const call of calls.values()) call.refuse('reply was never sent')
  calls.clear()
})

function removeListener(channel: string, listener: Listener): void {
  const heard = listeners.get(channel) ?? []
  const index = heard.lastIndexOf(listener)
  if (index >= 0) heard.splice(index, 1)
}

export const ipcRenderer = {
  /** Rejects with the failure's text, wrapped as the framework does it. */
  async invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    const id = ++lastCall
    tell({ kind: 'invoke', id, channel, args })
    return new Promise((resolve, reject) => {
      const refuse = (text: string) =>
        reject(new Error(`Error invoking remote method '${channel}': ${text}`))
      calls.set(id, { resolve, refuse })
    })
  },

  send: (channel: string, ...args: unknown[]) => tell({ kind: 'send', channel, args }),

  sendSync: (channel: string, ...args: unknown[]) => ask({ kind: 'sendSync', channel, args }),

  postMessage(channel: string, message: unknown, [port]: MessagePort[] = []): void {
    tell({ kind: 'send', channel, args: [message], port: port && carry(port) })
  },

  on(channel: string, listener: Listener): void {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener])
  },

  removeListener,
  off: removeListener,
}
