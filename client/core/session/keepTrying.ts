import { delay } from '@/shared/utils/delay'

/** Does again what has failed, ever more rarely, until it works or isn't wanted any more. */
export async function keepTrying(
  task: () => Promise<unknown>,
  isWanted: () => boolean,
  firstPause = 15_000,
): Promise<void> {
  for (let pause = firstPause; isWanted(); pause = Math.min(2 * pause, 300_000)) {
    await delay(pause)
    // By now the user may have left.
    if (!isWanted()) return
    try {
      await task()
      return
    } catch {
      // Whoever does it tells of its failures.
    }
  }
}

/**
 * The same for a reading that is asked for again and again: each call takes the place of the one before
 * and of its further tries. Resolves after the first try; never fails.
 */
export function withRetries<Sent extends unknown[]>(
  read: (...sent: Sent) => Promise<unknown>,
  isWanted: (...sent: Sent) => boolean,
  onFailure: (failure: unknown) => void,
): (...sent: Sent) => Promise<void> {
  let calls = 0
  return async (...sent) => {
    const own = ++calls
    const isNewest = () => own === calls && isWanted(...sent)
    const tryToRead = () =>
      read(...sent).catch((failure) => {
        if (isNewest()) onFailure(failure)
        throw failure
      })
    await tryToRead().catch(() => void keepTrying(tryToRead, isNewest, 5000))
  }
}
