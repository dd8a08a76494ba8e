import { buildSettings } from '@/shared/buildSettings'

interface PushedEvent {
  event: string
  data?: unknown
}

type Frame =
  PushedEvent | { id: number; data?: unknown; error?: { code?: number; message: string } }

interface Call {
  resolve: (answer: unknown) => void
  reject: (error: Error) => void
}

interface Listeners {
  onEvent: (pushed: PushedEvent) => void
  onLost: () => void
}

/** One signed-in line to the messaging service: calls with their answers, and pushed events. */
export class Connection {
  private readonly calls = new Map<number, Call>()
  private lastId = 0

  static open(listeners: Listeners): Promise<Connection> {
    const address = new URL('/messaging', buildSettings.apiBase)
    address.protocol = 'ws:'
    const socket = new WebSocket(address)
    return new Promise((resolve, reject) => {
      socket.addEventListener('open', () => resolve(new Connection(socket, listeners)))
      socket.addEventListener('error', () => reject(new Error('无法连接消息服务')))
    })
  }

  private constructor(
    private readonly socket: WebSocket,
    private readonly listeners: Listeners,
  ) {
    socket.addEventListener('message', ({ data }) => this.take(JSON.parse(data)))
    socket.addEventListener('close', () => {
      for (const { reject } of this.calls.values()) reject(new Error('消息服务连接已断开'))
      this.calls.clear()
      this.listeners.onLost()
    })
  }

  /** A file goes ahead of the call that sends it. */
  call<Answer>(name: string, sent?: unknown, file?: ArrayBuffer): Promise<Answer> {
    return new Promise((resolve, reject) => {
      if (this.socket.readyState !== WebSocket.OPEN) throw new Error('消息服务连接已断开')
      const id = ++this.lastId
      this.calls.set(id, { resolve: resolve as Call['resolve'], reject })
      if (file) this.socket.send(file)
      this.socket.send(JSON.stringify({ id, name, sent }))
    })
  }

  close(): void {
    this.socket.close()
  }

  private take(frame: Frame): void {
    if ('event' in frame) {
      this.listeners.onEvent(frame)
      return
    }
    const call = this.calls.get(frame.id)
    this.calls.delete(frame.id)
    if (!frame.error) call?.resolve(frame.data)
    else call?.reject(Object.assign(new Error(frame.error.message), { code: frame.error.code }))
  }
}
