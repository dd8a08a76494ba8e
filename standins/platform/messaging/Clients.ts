import type { WebSocket } from 'ws'

/** With this code a line ends that nobody has closed. */
const broken = 1006

/** The lines on which users are signed in. */
export class Clients {
  private readonly users = new Map<WebSocket, string>()
  /** What was written to those whose line has broken. */
  private readonly missed = new Map<string, (() => unknown)[]>()
  private readonly cutOff = new Set<string>()

  userOf(line: WebSocket): string | undefined {
    return this.users.get(line)
  }

  /** A user is signed in on one client at a time. Answers what was missed, as it is by now. */
  signIn(line: WebSocket, userId: string): unknown[] {
    if (this.cutOff.has(userId)) throw new Error('out of reach')
    this.kick(userId, 'otherClient')
    this.users.set(line, userId)
    line.once('close', (code) => {
      if (this.users.delete(line) && code === broken) this.missed.set(userId, [])
    })
    const missed = this.missed.get(userId) ?? []
    this.missed.delete(userId)
    return missed.map((tell) => tell())
  }

  push(userIds: string[], event: string, dataFor: (userId: string) => unknown): void {
    for (const [line, userId] of this.users) {
      if (userIds.includes(userId)) line.send(JSON.stringify({ event, data: dataFor(userId) }))
    }
    if (event !== 'MESSAGE_RECEIVED') return
    for (const userId of userIds) this.missed.get(userId)?.push(() => dataFor(userId))
  }

  kick(userId: string, type?: string): void {
    this.push([userId], 'KICKED_OUT', () => type && { type })
    for (const line of this.linesOf(userId)) {
      this.users.delete(line)
      line.close()
    }
  }

  disconnect(userId: string, isLasting = false): void {
    if (isLasting) this.cutOff.add(userId)
    for (const line of this.linesOf(userId)) line.terminate()
  }

  reconnect(userId: string): void {
    this.cutOff.delete(userId)
  }

  private linesOf(userId: string): WebSocket[] {
    return [...this.users.keys()].filter((line) => this.users.get(line) === userId)
  }
}
