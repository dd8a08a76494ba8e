import { realAuthRequiredCode } from './apiError'
import { getRequestErrorMessage, isApiError } from './request'
import { showToast } from './toast'

interface AttemptTexts {
  /** Without one a success speaks for itself. */
  done?: string
  /** Where the server names no reason. */
  failed: string
}

/** Tells by a toast how an action of the user ended, and answers whether it worked. */
export async function attempt(
  action: Promise<unknown>,
  { done = '', failed }: AttemptTexts,
): Promise<boolean> {
  try {
    // The feed's actions answer false when nothing was sent.
    if ((await action) === false) throw new Error(failed)
    showToast(done, 'success')
    return true
  } catch (failure) {
    tellFailure(failure, failed)
    return false
  }
}

/** Whoever is asked for their real name needs no further word, nor does who has been told before. */
export function tellFailure(failure: unknown, failed?: string): void {
  if (isApiError(failure) && (failure.isKnown || failure.code === realAuthRequiredCode)) return
  showToast(getRequestErrorMessage(failure, failed), 'error')
}
