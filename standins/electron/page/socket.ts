import { pack, unpack } from '../road/clone'
import {
  type FromPage,
  type Question,
  refusedPage,
  type ToPage,
  type WindowLink,
} from '../road/wire'

/** Given to the closure that this script runs in. */
declare const windowLink: WindowLink

export const { key, host, hasDisplay, clientName } = windowLink

// The page's own script may change what it finds on these prototypes, but not what is kept here.
const Request = XMLHttpRequest
const { open, overrideMimeType, send } = XMLHttpRequest.prototype
const Socket = WebSocket
const { send: post } = WebSocket.prototype
const startedAt = Date.now()

const listeners: ((message: ToPage) => void)[] = []
const lossListeners: (() => void)[] = []
let connected: WebSocket | undefined
/** What was told while there is no connection. */
const unsent: Uint8Array<ArrayBuffer>[] = []

/** Hears everything that the desktop process sends to this page. */
export function onMessage(listener: (message: ToPage) => void): void {
  listeners.push(listener)
}

/** Told when the connection has broken: nobody answers what was asked on it. */
export function onLoss(listener: () => void): void {
  lossListeners.push(listener)
}

export function tell(message: FromPage): void {
  const packed = pack(message)
  if (connected) Reflect.apply(post, connected, [packed])
  else unsent.push(packed)
}

/** The page stands still until the desktop process has answered. */
export function ask<Answer>(question: Question): Answer {
  const request = new Request()
  Reflect.apply(open, request, ['POST', `http://${host}/question`, false])
  // Such a request gives text only, so every byte comes as one character.
  Reflect.apply(overrideMimeType, request, ['text/plain; charset=x-user-defined'])
  Reflect.apply(send, request, [pack({ key, question })])
  return unpack(Uint8Array.from(request.responseText, (character) => character.charCodeAt(0)))
}

function connect(): void {
  const socket = new Socket(`ws://${host}/page`)
  socket.binaryType = 'arraybuffer'
  socket.addEventListener('open', () => {
    connected = socket
    tell({ kind: 'hello', key, startedAt })
    for (const packed of unsent.splice(0)) Reflect.apply(post, socket, [packed])
  })
  socket.addEventListener('message', ({ data }) => {
    const message = unpack<ToPage>(new Uint8Array(data))
    for (const listener of listeners) listener(message)
  })
  // Chromium starts its network process anew when it dies, and all connections are gone.
  socket.addEventListener('close', ({ code }) => {
    if (code === refusedPage) return
    if (connected) for (const listener of lossListeners) listener()
    connected = undefined
    setTimeout(connect, 100)
  })
}

connect()
