export interface SdkAnswer {
  callback: string
  values: Record<string, unknown>
}

interface Waiting {
  callbacks: string[]
  settle(answer: SdkAnswer | null): void
}

/** The SDK answers a call later, by a callback. */
export class SdkAnswers {
  readonly #waiting = new Set<Waiting>()

  /** Null when none of the callbacks comes in time, or nobody waits for it any more. */
  next(callbacks: string[], longestWait: number): Promise<SdkAnswer | null> {
    return new Promise((resolve) => {
      const timer = setTimeout(() => waiting.settle(null), longestWait)
      const waiting: Waiting = {
        callbacks,
        settle: (answer) => {
          clearTimeout(timer)
          this.#waiting.delete(waiting)
          resolve(answer)
        },
      }
      this.#waiting.add(waiting)
    })
  }

  hear(answer: SdkAnswer): void {
    for (const waiting of [...this.#waiting]) {
      if (waiting.callbacks.includes(answer.callback)) waiting.settle(answer)
    }
  }

  cancel(): void {
    for (const waiting of [...this.#waiting]) waiting.settle(null)
  }
}
