import { isRefusedByServer } from './apiError'

/**
 * For the `catch` of a request that must not be made twice. Without an answer it may have worked all
 * the same: a look at the server then gives the answer. Where it gives none, the request has failed.
 */
export const afterLostAnswer =
  <Answer>(look: () => Promise<Answer | undefined>) =>
  async (failure: unknown): Promise<Answer> => {
    if (isRefusedByServer(failure)) throw failure
    const answer = await look().catch(() => undefined)
    if (answer === undefined) throw failure
    return answer
  }
