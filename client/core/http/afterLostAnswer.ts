import { delay } from '@/shared/utils/delay'
import { isRefusedByServer } from './apiError'

/**
 * For the `catch` of a request that must not work twice; made when that is sent. Without an answer it
 * may have worked all the same: a look at the server then gives the answer, or the same request again
 * if the server knows it by its key. Where no look gives one, the request has failed.
 */
export function afterLostAnswer<Answer>(look: () => Promise<Answer | undefined>) {
  const sentAt = performance.now()
  return async (failure: unknown): Promise<Answer> => {
    const failedAt = performance.now()
    // A connection that broke off is often back within seconds; a slow server may act as late again.
    const end = failedAt + Math.max(5000, failedAt - sentAt)
    const answer = isRefusedByServer(failure) ? undefined : await lookUntil(end, look)
    if (answer === undefined) throw failure
    return answer
  }
}

async function lookUntil<Answer>(
  end: number,
  look: () => Promise<Answer | undefined>,
): Promise<Answer | undefined> {
  for (; ; await delay(1000)) {
    try {
      const answer = await look()
      if (answer !== undefined) return answer
    } catch (failure) {
      if (isRefusedByServer(failure)) return
    }
    if (performance.now() >= end) return
  }
}
