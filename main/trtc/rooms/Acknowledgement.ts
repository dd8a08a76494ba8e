/**
 * An answer that the SDK owes. It comes once: by a callback, when the time is up, or from whoever
 * gives up waiting.
 */
export class Acknowledgement<Answer> {
  #waiting?: { answer(answer: Answer): void; timer: NodeJS.Timeout }

  get isPending(): boolean {
    return this.#waiting !== undefined
  }

  wait(limit: number, whenLate: () => Answer | Promise<Answer>): Promise<Answer> {
    return new Promise((resolve) => {
      const timer = setTimeout(() => {
        this.#waiting = undefined
        resolve(whenLate())
      }, limit)
      this.#waiting = { answer: resolve, timer }
    })
  }

  settle(answer: Answer): void {
    const waiting = this.#waiting
    this.#waiting = undefined
    clearTimeout(waiting?.timer)
    waiting?.answer(answer)
  }
}
