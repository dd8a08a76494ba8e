import { randomBytes } from 'node:crypto'
import type { ServerResponse } from 'node:http'
import type * as Electron from 'electron'
import { answerInvoke, ipcMain } from '../ipcMain'
import { pack } from './clone'
import { type PageLink, type PageSocket, pageLinks } from './loopback'
import { MessagePortMain } from './messagePort'
import type { FromPage, Hello, KeyPress, Question, ToPage } from './wire'

/** The page at the near end: what it is, and what it makes of the news from its window. */
export interface RoadOwner {
  admits(origin: string): boolean
  /** The page is one of the client's own. */
  isClientPage: boolean
  isLoading(): boolean
  frame(origin: string): Electron.WebFrameMain
  /** Whether the page must not see the key. */
  onKey(key: KeyPress): boolean
  onWindowNews(focused: boolean): void
}

interface EarlyPush {
  at: number
  packed: Uint8Array
  /** The page that has got it already, by the moment it began. */
  heardBy?: number
}

/** The road between the desktop process and the bridge script of one window's page. */
export class PageRoad implements PageLink {
  /** Whoever names it speaks for the window. */
  readonly key = randomBytes(24).toString('base64url')

  private socket?: PageSocket
  /** When the connected page began. */
  private startedAt?: number
  private focused = false
  private readonly ports = new Map<number, MessagePortMain>()
  /** Pushes to a page that is still being loaded. */
  private early: EarlyPush[] = []

  constructor(private readonly owner: RoadOwner) {
    pageLinks.set(this.key, this)
  }

  admits(origin: string): boolean {
    return this.owner.admits(origin)
  }

  /** Throws for a value that can't be cloned. */
  push(channel: string, args: unknown[]): void {
    const packed = pack({ kind: 'push', channel, args } satisfies ToPage)
    // An outside page can put words into its bridge script's mouth, so that one is told nothing.
    if (!this.owner.isClientPage) return
    this.socket?.send(packed)
    if (!this.socket || this.owner.isLoading()) {
      this.early.push({ at: Date.now(), packed, heardBy: this.startedAt })
    }
  }

  tellFocus(focused: boolean): void {
    this.focused = focused
    this.socket?.send(pack({ kind: 'focus', focused } satisfies ToPage))
  }

  connect(socket: PageSocket, hello: Hello): (message: FromPage) => void {
    // A port's stream may come before its page's socket, so without an older page nothing ends.
    if (this.socket) this.disconnect()
    this.socket = socket
    this.startedAt = hello.startedAt
    socket.onClosed(() => {
      if (this.socket === socket) this.disconnect()
    })
    for (const { at, packed, heardBy } of this.early.splice(0)) {
      if (at >= hello.startedAt && heardBy !== hello.startedAt) socket.send(packed)
    }
    this.tellFocus(this.focused)
    return (message) => this.hear(message, socket)
  }

  answer(question: Question, origin: string): unknown {
    if (question.kind === 'key') return this.owner.onKey(question.key)
    const event = this.event(origin)
    ipcMain.emit(question.channel, event, ...question.args)
    return event.returnValue
  }

  openPort(number: number, stream: ServerResponse): void {
    const port = this.port(number)
    port.openStream(stream)
    // Not before: the stream alone tells the page that its port was closed.
    if (port.closed) this.ports.delete(number)
    else port.once('close', () => this.ports.delete(number))
  }

  close(): void {
    pageLinks.delete(this.key)
    this.disconnect()
  }

  private disconnect(): void {
    this.socket?.close()
    this.socket = undefined
    this.startedAt = undefined
    for (const port of this.ports.values()) port.close()
    this.ports.clear()
  }

  private hear(message: FromPage, socket: PageSocket): void {
    switch (message.kind) {
      case 'invoke':
        this.invoke(message, socket)
        break
      case 'send':
        ipcMain.emit(message.channel, this.event(socket.origin, message.port), ...message.args)
        break
      case 'portMessage':
        this.ports.get(message.port)?.hear(message.data)
        break
      case 'portClosed':
        this.ports.get(message.port)?.close()
        break
      case 'key':
        this.owner.onKey(message.key)
        break
      case 'window':
        this.owner.onWindowNews(message.focused)
        break
    }
  }

  private async invoke(
    { id, channel, args }: Extract<FromPage, { kind: 'invoke' }>,
    socket: PageSocket,
  ): Promise<void> {
    let answer: Uint8Array
    try {
      const value = await answerInvoke(channel, this.event(socket.origin), args)
      answer = pack({ kind: 'answer', id, value } satisfies ToPage)
    } catch (error) {
      answer = pack({ kind: 'refusal', id, error: String(error) } satisfies ToPage)
    }
    // The window may be gone by now; then nobody waits for the answer.
    if (this.socket === socket) socket.send(answer)
  }

  private event(origin: string, port?: number) {
    return {
      sender: this.owner,
      senderFrame: this.owner.frame(origin),
      ports: port === undefined ? [] : [this.port(port)],
      returnValue: undefined as unknown,
    }
  }

  /** The message that brings a port and the stream that belongs to it come in either order. */
  private port(number: number): MessagePortMain {
    const known = this.ports.get(number)
    if (known) return known
    const port = new MessagePortMain()
    this.ports.set(number, port)
    return port
  }
}
