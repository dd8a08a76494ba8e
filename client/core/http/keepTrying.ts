import { delay } from '@/shared/utils/delay'
import { isUnanswered, repeat, untilBack } from './onceOnline'

/** Does again what has failed, ever more rarely, until it works or isn't wanted any more. */
export async function keepTrying(
  task: () => Promise<unknown>,
  isWanted: () => boolean,
  /** Of the last try, where it is known. */
  failure?: unknown,
  pause = 15_000,
): Promise<void> {
  // What got no answer waits only until there is one.
  await (isUnanswered(failure) ? untilBack() : delay(pause))
  // By then the user may have left.
  if (!isWanted()) return
  // Whoever does it tells of its failures.
  await repeat(task).catch((next) => keepTrying(task, isWanted, next, Math.min(2 * pause, 300_000)))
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
    await tryToRead().catch((failure) => void keepTrying(tryToRead, isNewest, failure, 5000))
  }
}
