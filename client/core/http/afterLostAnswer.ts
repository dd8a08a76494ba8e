import { delay } from '@/shared/utils/delay'
import { isApiError, isRefusedByServer } from './apiError'
import { showToast } from './toast'

/** How long to go on looking while the server can't be reached. */
const patience = 5 * 60_000

/**
 * For the `catch` of a request that must not work twice; made when that is sent. Without an answer it
 * may have worked all the same: a look at the server then gives the answer, or the same request again
 * if the server knows it by its key. Where no look gives one, the request has failed.
 */
export function afterLostAnswer<Answer>(look: () => Promise<Answer | undefined>) {
  const sentAt = performance.now()
  return async (failure: unknown): Promise<Answer> => {
    const failedAt = performance.now()
    // A slow server may act as late again.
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
  for (let pause = 1000; ; await delay(pause)) {
    const isLate = performance.now() >= end
    try {
      const answer = await look()
      if (answer !== undefined || isLate) return answer
    } catch (failure) {
      if (isRefusedByServer(failure) || performance.now() >= end + patience) return
      if (isLate) showToast('网络异常，正在核对结果，请稍候', 'warning')
      if (isOutOfOrder(failure)) pause = Math.min(2 * pause, 15_000)
    }
  }
}

/**
 * The look that sends the same request once more. It waits for a line, but not for a server that is out
 * of order: that would get it every second, and from everybody.
 */
export const sentAgain =
  <Answer>(send: () => Promise<Answer>) =>
  (): Promise<Answer | undefined> =>
    send().catch((failure) => {
      if (isOutOfOrder(failure)) return undefined
      throw failure
    })

/** Everybody asks it, and it answers nobody. */
const isOutOfOrder = (failure: unknown) => isApiError(failure) && (failure.status ?? 0) >= 500
