import { Connection } from './Connection'
import { EVENT } from './constants'

const reconnectDelay = 1000

interface Identity {
  appId: number
  userID: string
  userSig: string
}

type Listener = (event: { data?: unknown }) => void

/** Who is signed in, on which line; a lost line is opened again until the user signs out. */
export class Session {
  private readonly listeners = new Map<string, Set<Listener>>()
  private connection: Connection | null = null
  private identity: Identity | null = null
  private isReady = false

  get userId(): string {
    return this.identity?.userID ?? ''
  }

  on(event: string, listener: Listener): void {
    const listeners = this.listeners.get(event) ?? new Set()
    this.listeners.set(event, listeners.add(listener))
  }

  off(event: string, listener: Listener): void {
    this.listeners.get(event)?.delete(listener)
  }

  async open(identity: Identity): Promise<void> {
    this.close()
    this.identity = identity
    try {
      await this.connect(identity)
    } catch (error) {
      this.identity = null
      throw error
    }
  }

  close(): void {
    const { connection } = this
    this.connection = null
    this.identity = null
    connection?.close()
  }

  async call<Answer = unknown>(name: string, sent?: unknown, file?: ArrayBuffer) {
    if (!this.connection) throw new Error('消息服务未连接')
    if (!this.isReady) throw new Error('消息服务未就绪')
    return { data: await this.connection.call<Answer>(name, sent, file) }
  }

  private async connect(identity: Identity, isBack = false): Promise<void> {
    const connection = await Connection.open({
      onEvent: ({ event, data }) => {
        if (event === EVENT.KICKED_OUT) this.close()
        this.emit(event, data)
      },
      onLost: () => {
        if (this.connection === connection) this.reconnect(identity)
      },
    })
    let readyAfter: number
    try {
      const sent = { ...identity, isBack }
      readyAfter = (await connection.call<{ readyAfter: number }>('signIn', sent)).readyAfter
      if (this.identity !== identity) throw new Error('已退出登录')
    } catch (error) {
      connection.close()
      throw error
    }
    this.connection = connection
    this.isReady = false
    const begin = () => {
      if (this.connection !== connection) return
      this.isReady = true
      this.emit(EVENT.SDK_READY)
    }
    if (readyAfter) setTimeout(begin, readyAfter)
    else begin()
  }

  private async reconnect(identity: Identity): Promise<void> {
    this.connection = null
    this.emit(EVENT.SDK_NOT_READY)
    while (this.identity === identity && !this.connection) {
      await new Promise((resolve) => setTimeout(resolve, reconnectDelay))
      if (this.identity === identity) await this.connect(identity, true).catch(() => undefined)
    }
  }

  private emit(event: string, data?: unknown): void {
    for (const listener of this.listeners.get(event) ?? []) listener({ data })
  }
}
