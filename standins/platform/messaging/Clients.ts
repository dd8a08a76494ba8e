import type { WebSocket } from 'ws'

/** The lines on which users are signed in. */
export class Clients {
  private readonly users = new Map<WebSocket, string>()

  userOf(line: WebSocket): string | undefined {
    return this.users.get(line)
  }

  /** A user is signed in on one client at a time. */
  signIn(line: WebSocket, userId: string): void {
    this.kick(userId, 'otherClient')
    this.users.set(line, userId)
    line.once('close', () => this.users.delete(line))
  }

  push(userIds: string[], event: string, dataFor: (userId: string) => unknown): void {
    for (const [line, userId] of this.users) {
      if (userIds.includes(userId)) line.send(JSON.stringify({ event, data: dataFor(userId) }))
    }
  }

  kick(userId: string, type?: string): void {
    this.push([userId], 'KICKED_OUT', () => type && { type })
    for (const line of this.linesOf(userId)) {
      this.users.delete(line)
      line.close()
    }
  }

  disconnect(userId: string): void {
    for (const line of this.linesOf(userId)) line.terminate()
  }

  private linesOf(userId: string): WebSocket[] {
    return [...this.users.keys()].filter((line) => this.users.get(line) === userId)
  }
}
