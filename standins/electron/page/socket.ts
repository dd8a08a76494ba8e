import { pack, unpack } from '../road/clone'
import type { FromPage, Question, ToPage, WindowLink } from '../road/wire'

/** Given to the closure that this script runs in. */
declare const windowLink: WindowLink

export const { key, host, hasDisplay } = windowLink

// The page's own script may change what it finds on these prototypes, but not what is kept here.
const Request = XMLHttpRequest
const { open, overrideMimeType, send } = XMLHttpRequest.prototype
const socket = new WebSocket(`ws://${host}/page`)
const post = socket.send.bind(socket)
const startedAt = Date.now()

let unsent: Uint8Array<ArrayBuffer>[] | undefined = []

/** Hears everything that the desktop process sends to this page. */
export function onMessage(listener: (message: ToPage) => void): void {
  socket.addEventListener('message', ({ data }) => listener(unpack(new Uint8Array(data))))
}

export function tell(message: FromPage): void {
  const packed = pack(message)
  if (unsent) unsent.push(packed)
  else post(packed)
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

socket.binaryType = 'arraybuffer'
socket.addEventListener('open', () => {
  post(pack({ kind: 'hello', key, startedAt } satisfies FromPage))
  for (const message of unsent ?? []) post(message)
  unsent = undefined
})
