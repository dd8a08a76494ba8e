import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { tellFailure } from '@/client/core/http/attempt'

/**
 * Follows or unfollows where the server only turns the state around: it may be as wanted already,
 * from another device or by a call whose answer got lost. The user is told of a failure.
 */
export async function setFollow(
  followed: boolean,
  read: () => Promise<boolean | undefined>,
  turnAround: () => Promise<unknown>,
): Promise<void> {
  const isAsWanted = async () => (await read()) === followed || undefined
  if (await isAsWanted().catch(() => undefined)) return
  try {
    await turnAround().catch(afterLostAnswer<unknown>(isAsWanted))
  } catch (failure) {
    tellFailure(failure)
    throw failure
  }
}
