export type SerialQueue = <Result>(operation: () => Result | Promise<Result>) => Promise<Result>

/** Operations take turns; one that fails doesn't hold up the next. */
export function createSerialQueue(): SerialQueue {
  let last: Promise<unknown> = Promise.resolve()
  return (operation) => {
    const turn = last.then(operation)
    last = turn.catch(() => undefined)
    return turn
  }
}
