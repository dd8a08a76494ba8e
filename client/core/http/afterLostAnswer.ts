import { delay } from '@/shared/utils/delay'
import { isRefusedByServer } from './apiError'

/**
 * For the `catch` of a request that must not work twice. Without an answer it may have worked all the
 * same: a look at the server then gives the answer, or the same request again if the server knows it
 * by its key. Where that gives none, the request has failed.
 */
export const afterLostAnswer =
  <Answer>(look: () => Promise<Answer | undefined>) =>
  async (failure: unknown): Promise<Answer> => {
    const answer = isRefusedByServer(failure) ? undefined : await lookOnceConnected(look)
    if (answer === undefined) throw failure
    return answer
  }

/** A connection that broke off is often back within seconds. */
async function lookOnceConnected<Answer>(look: () => Promise<Answer>): Promise<Answer | undefined> {
  for (const end = Date.now() + 5000; ; await delay(1000)) {
    try {
      return await look()
    } catch (failure) {
      if (isRefusedByServer(failure) || Date.now() >= end) return
    }
  }
}
