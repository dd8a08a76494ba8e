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
