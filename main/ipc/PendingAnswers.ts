interface Waiting {
  resolve: (result: unknown) => void
  reject: (error: Error) => void
  timer: NodeJS.Timeout
}

/** The answers that another page still owes, by request id. */
export class PendingAnswers {
  readonly #waiting = new Map<string, Waiting>()

  /** Rejects with `late` when no answer has come after `limit` milliseconds. */
  wait(requestId: string, limit: number, late: string): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => this.fail(requestId, late), limit)
      this.#waiting.set(requestId, { resolve, reject, timer })
    })
  }

  has(requestId: string): boolean {
    return this.#waiting.has(requestId)
  }

  complete(requestId: string, result: unknown): void {
    this.#take(requestId)?.resolve(result)
  }

  fail(requestId: string, text: string): void {
    this.#take(requestId)?.reject(new Error(text))
  }

  failAll(text: string): void {
    for (const requestId of this.#waiting.keys()) this.fail(requestId, text)
  }

  #take(requestId: string): Waiting | undefined {
    const waiting = this.#waiting.get(requestId)
    clearTimeout(waiting?.timer)
    this.#waiting.delete(requestId)
    return waiting
  }
}
