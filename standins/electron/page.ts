import type * as Electron from 'electron'
import { pack, unpack } from './clone'
import type { FromPage, KeyPress, Question, ToPage, WindowLink } from './wire'

/** Given to the closure that this script runs in. */
declare const windowLink: WindowLink

type Listener = (event: Electron.IpcRendererEvent, ...args: unknown[]) => void

// A page's own script may replace what it finds on these prototypes, but not what is kept here.
const { key, host } = windowLink
const startedAt = Date.now()
const Request = XMLHttpRequest
const { open, send } = XMLHttpRequest.prototype
const socket = new WebSocket(`ws://${host}/page`)
const post = socket.send.bind(socket)

const listeners = new Map<string, Listener[]>()
const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
let unsent: Uint8Array<ArrayBuffer>[] | undefined = []
let lastCall = 0
let lastPort = 0

socket.binaryType = 'arraybuffer'
socket.addEventListener('open', () => {
  tell({ kind: 'hello', key, startedAt, channels: [...listeners.keys()] })
  for (const message of unsent ?? []) post(message)
  unsent = undefined
})
socket.addEventListener('message', ({ data }) => hear(unpack<ToPage>(new Uint8Array(data))))

function tell(message: FromPage): void {
  const packed = pack(message)
  if (unsent && message.kind !== 'hello') unsent.push(packed)
  else post(packed)
}

function hear(message: ToPage): void {
  if (message.kind === 'push') {
    for (const listener of [...(listeners.get(message.channel) ?? [])]) {
      listener({ ports: [] } as unknown as Electron.IpcRendererEvent, ...message.args)
    }
    return
  }
  const call = waiting.get(message.id)
  waiting.delete(message.id)
  if (message.kind === 'answer') call?.resolve(message.value)
  else call?.reject(new Error(message.error))
}

/** The page stands still until the desktop process has answered. */
function ask<Answer>(question: Question): Answer {
  const request = new Request()
  Reflect.apply(open, request, ['POST', `http://${host}/question`, false])
  // A synchronous request gives text only, so every byte comes as one character.
  request.overrideMimeType('text/plain; charset=x-user-defined')
  Reflect.apply(send, request, [pack({ key, question })])
  return unpack(Uint8Array.from(request.responseText, (character) => character.charCodeAt(0)))
}

function invoke(channel: string, ...args: unknown[]): Promise<unknown> {
  const id = ++lastCall
  return new Promise((resolve, reject) => {
    const refuse = (error: Error) =>
      reject(new Error(`Error invoking remote method '${channel}': ${error.message}`))
    tell({ kind: 'invoke', id, channel, args })
    waiting.set(id, { resolve, reject: refuse })
  })
}

function on(channel: string, listener: Listener) {
  const heard = listeners.get(channel)
  if (heard) heard.push(listener)
  else {
    listeners.set(channel, [listener])
    if (!unsent) tell({ kind: 'listen', channel })
  }
  return ipcRenderer
}

function removeListener(channel: string, listener: Listener) {
  const heard = listeners.get(channel) ?? []
  const index = heard.lastIndexOf(listener)
  if (index >= 0) heard.splice(index, 1)
  return ipcRenderer
}

export const ipcRenderer = {
  invoke,
  on,
  removeListener,
  off: removeListener,
  send: (channel: string, ...args: unknown[]) => tell({ kind: 'send', channel, args }),
  sendSync: (channel: string, ...args: unknown[]) => ask({ kind: 'sendSync', channel, args }),
  postMessage(channel: string, message: unknown, [port]: MessagePort[] = []): void {
    tell({ kind: 'send', channel, args: [message], port: port && carry(port) })
  },
}

/** Joins the page's port to one in the desktop process. */
function carry(port: MessagePort): number {
  const number = ++lastPort
  port.addEventListener('message', ({ data }) => tell({ kind: 'portMessage', port: number, data }))
  port.addEventListener('close', () => tell({ kind: 'portClosed', port: number }))
  port.start()
  readPort(port, number).finally(() => port.close())
  return number
}

async function readPort(port: MessagePort, number: number): Promise<void> {
  // Chromium opens six connections to one host at most, and a view of a screen share holds one.
  const address = `http://port-${number}.${host}/port`
  const { body } = await fetch(address, { method: 'POST', body: pack({ key, port: number }) })
  const reader = body?.getReader({ mode: 'byob' })
  if (!reader) return
  for (;;) {
    const head = await readExactly(reader, 4)
    const bytes = head && (await readExactly(reader, new DataView(head.buffer).getUint32(0, true)))
    if (!bytes) return
    port.postMessage(unpack(bytes))
  }
}

async function readExactly(
  reader: ReadableStreamBYOBReader,
  length: number,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  let buffer = new ArrayBuffer(length)
  for (let filled = 0; filled < length; ) {
    const { value, done } = await reader.read(new Uint8Array(buffer, filled))
    if (done || !value) return undefined
    filled += value.byteLength
    buffer = value.buffer
  }
  return new Uint8Array(buffer)
}

export const contextBridge = {
  exposeInMainWorld(name: string, value: unknown): void {
    Object.defineProperty(globalThis, name, { value, enumerable: true })
  },
}

function keyPress(event: KeyboardEvent): KeyPress {
  return {
    type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
    key: event.key,
    code: event.code,
    control: event.ctrlKey,
    shift: event.shiftKey,
    alt: event.altKey,
    meta: event.metaKey,
    isAutoRepeat: event.repeat,
  }
}

/** Typing must not wait for the desktop process, which only ever holds back shortcuts. */
const mayBeShortcut = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  ctrlKey || altKey || metaKey || /^F\d+$/.test(key)

function onKey(event: KeyboardEvent): void {
  const input = keyPress(event)
  if (!mayBeShortcut(event)) return tell({ kind: 'input', input })
  if (!ask<boolean>({ kind: 'input', input })) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

window.addEventListener('keydown', onKey, { capture: true })
window.addEventListener('keyup', onKey, { capture: true })
