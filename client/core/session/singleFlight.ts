export interface SingleFlight<Sent extends unknown[], Result> {
  /** Starts the task, or joins the one that runs. */
  (...sent: Sent): Promise<Result>
  /** Resolves when the running task, if any, has ended either way. */
  settled(): Promise<void>
}

export function singleFlight<Sent extends unknown[], Result>(
  task: (...sent: Sent) => Promise<Result>,
): SingleFlight<Sent, Result> {
  let running: Promise<Result> | undefined

  const join = (...sent: Sent) => {
    running ??= task(...sent).finally(() => {
      running = undefined
    })
    return running
  }
  const settled = async () => {
    await running?.catch(() => undefined)
  }
  return Object.assign(join, { settled })
}
