import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { basename, dirname, extname, join, normalize, sep } from 'node:path'
import { type WebSocket, WebSocketServer } from 'ws'
import { clientHost, clientOrigin } from './clientOrigin'
import { pack, unpack } from './clone'
import { type FromPage, type Hello, type Question, refusedPage } from './wire'

/** The desktop side of one window's page. */
export interface PageLink {
  /** Whether a page of this origin may speak for the window. */
  admits(origin: string): boolean
  connect(socket: PageSocket, hello: Hello): (message: FromPage) => void
  answer(question: Question, origin: string): unknown
  /** Takes the stream on which a message port's messages go to the page. */
  openPort(port: number, stream: ServerResponse): void
}

/** A connected page; what is sent to one that has gone is dropped. */
export interface PageSocket {
  /** Told by the browser, not by the page. */
  origin: string
  send(packed: Uint8Array): void
  close(): void
  onClosed(listener: () => void): void
}

/** By the secret that was made for the window. */
export const pageLinks = new Map<string, PageLink>()

type Route = (body: Buffer, request: IncomingMessage, response: ServerResponse) => unknown

/** Further things that are answered on loopback, by path. */
export const routes = new Map<string, Route>()

let listening: Promise<number> | undefined

/** Starts the server of the pages when it's first needed; resolves to its port. */
export function startLoopback(): Promise<number> {
  listening ??= new Promise((resolve, reject) => {
    const server = createServer((request, response) => {
      answer(request, response).catch(() => response.destroy())
    })
    // A recording of hours comes in one message.
    const sockets = new WebSocketServer({ server, path: '/page', maxPayload: 0 })
    sockets.on('connection', (socket, request) => greet(socket, request.headers.origin ?? ''))
    server.once('error', reject)
    server.listen(0, '127.0.0.1', () => resolve((server.address() as AddressInfo).port))
  })
  return listening
}

/** The first message proves the window; nothing else is heard before. */
function greet(socket: WebSocket, origin: string): void {
  const read = (data: unknown) => unpack<FromPage>(data as Buffer)
  socket.on('error', () => socket.terminate())
  socket.once('message', (data) => {
    const hello = readHello(data as Buffer)
    const link = hello && pageLinks.get(hello.key)
    if (!hello || !link?.admits(origin)) return socket.close(refusedPage)
    const page: PageSocket = {
      origin,
      send: (packed) => socket.send(packed),
      close: () => socket.terminate(),
      onClosed: (listener) => socket.once('close', listener),
    }
    const hear = link.connect(page, hello)
    socket.on('message', (later) => hear(read(later)))
  })
}

function readHello(data: Buffer): Hello | undefined {
  try {
    const message = unpack<FromPage>(data)
    return message.kind === 'hello' ? message : undefined
  } catch {
    return undefined
  }
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const path = new URL(request.url ?? '/', clientOrigin).pathname
  if (request.method !== 'POST') return sendFile(path, request, response)
  const origin = request.headers.origin ?? ''
  response.setHeader('Access-Control-Allow-Origin', origin)
  const route = routes.get(path)
  if (!route) return refuse(response, 404)
  await route(await readBody(request), request, response)
}

routes.set('/question', (body, request, response) => {
  const { key, question } = unpack<{ key: string; question: Question }>(body)
  const origin = request.headers.origin ?? ''
  const link = pageLinks.get(key)
  if (!link?.admits(origin)) return refuse(response, 403)
  response.end(pack(link.answer(question, origin)))
})

routes.set('/port', (body, request, response) => {
  const { key, port } = unpack<{ key: string; port: number }>(body)
  const link = pageLinks.get(key)
  if (!link?.admits(request.headers.origin ?? '')) return refuse(response, 403)
  response.setHeader('Content-Type', 'application/octet-stream')
  response.flushHeaders()
  link.openPort(port, response)
})

export function refuse(response: ServerResponse, status: number): void {
  response.statusCode = status
  response.end()
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = []
  for await (const piece of request) pieces.push(piece)
  return Buffer.concat(pieces)
}

let windowsPrepared: Promise<unknown> = Promise.resolve()

/** A new window asks for its page at once, but must not get it before its bridge script. */
export function servePagesAfter(prepared: Promise<unknown>): void {
  windowsPrepared = Promise.allSettled([windowsPrepared, prepared])
}

const servedFolders: string[] = []

/** The address under which a page from disk is served, together with everything beside it. */
export function addressOfFile(file: string): string {
  const folder = dirname(file)
  if (!servedFolders.includes(folder)) servedFolders.push(folder)
  return `${clientOrigin}/${servedFolders.indexOf(folder)}/${encodeURIComponent(basename(file))}`
}

const contentTypes: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.ogg': 'audio/ogg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

/** The bundler's names, which change with what is in the file: "index-DOelxFbq.js". */
const namedByContent = /-[\w-]{8}\.\w+$/

async function sendFile(
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  if (path === '/blank') return void response.end()
  const [, folderNumber, ...rest] = decodeURIComponent(path).split('/')
  const folder = servedFolders[Number(folderNumber)]
  // Another host name means a page that had this address looked up under a name of its own.
  if (!folder || request.headers.host !== clientHost) return refuse(response, 404)
  const file = normalize(join(folder, ...rest))
  if (!file.startsWith(folder + sep)) return refuse(response, 404)
  const content = await readFile(file).catch(() => undefined)
  if (!content) return refuse(response, 404)
  if (extname(file) === '.html') await windowsPrepared
  response.setHeader('Content-Type', contentTypes[extname(file)] ?? 'application/octet-stream')
  const caching = namedByContent.test(file) ? 'max-age=31536000, immutable' : 'no-cache'
  response.setHeader('Cache-Control', caching)
  response.end(content)
}
