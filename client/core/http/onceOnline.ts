import { tryOnScopeDispose } from '@vueuse/core'
import { delay } from '@/shared/utils/delay'
import { singleFlight } from '../session/singleFlight'
import { isApiError, isRefusedByServer } from './apiError'
import { untilServerAnswers } from './untilServerAnswers'

/**
 * A request that got no answer, for want of a line or because the API has trouble, is sent again by itself:
 *
 * | What it is for                              | What sends it again                           |
 * |---------------------------------------------|-----------------------------------------------|
 * | a place that says when it couldn't be read  | `ErrorState`                                  |
 * | any other part of a screen                  | `latest(request, again)` (`latestOnly.ts`)    |
 * | one of many, or of no screen                | `onceOnline(failure, again)`                  |
 * | what is read every few seconds              | `whileOnline(read)`                           |
 * | what has to work at last, refused or not    | `keepTrying`, `withRetries` (`keepTrying.ts`) |
 * | a payment or another change, only once      | `afterLostAnswer`                             |
 *
 * The user hears of the first failure only: whatever is sent again goes through `repeat`.
 */

const pauses = { first: 2000, longest: 20_000 }
/** Whatever fails so soon after the line was back hasn't failed for want of it. */
const soon = 30_000

let pause = pauses.first
let lastBack = Number.NEGATIVE_INFINITY

const listeners = new Set<() => unknown>()
/** Something got no answer since the last wait began. */
let isOwed = false
let isWaiting = false
let isRepeating = false

/** Runs what nobody has asked for again. Requests know it by `isRepeated` when they are sent. */
export function repeat<Result>(again: () => Result): Result {
  isRepeating = true
  try {
    return again()
  } finally {
    isRepeating = false
  }
}

export const isRepeated = (): boolean => isRepeating

export function noteUnanswered(): void {
  isOwed = true
  if (listeners.size) void untilBack()
}

/** For as long as something is missing: runs whenever the API may answer what it didn't before. */
export function onServerBack(again: () => unknown): void {
  listeners.add(again)
  tryOnScopeDispose(() => listeners.delete(again))
  // The failure came before whoever shows it.
  if (isOwed) void untilBack()
}

/** All that has failed waits together. A server may answer while its API doesn't, for hours. */
export const untilBack = singleFlight(async () => {
  isOwed = false
  isWaiting = true
  const isSoon = performance.now() - lastBack < soon
  pause = isSoon ? Math.min(2 * pause, pauses.longest) : pauses.first
  await delay(pause)
  await untilServerAnswers()
  lastBack = performance.now()
  isWaiting = false
  for (const again of listeners) repeat(again)
})

export const isUnanswered = (failure: unknown) => isApiError(failure) && !isRefusedByServer(failure)

/** Does again what failed for want of a line, once there is one. What was refused stays so. */
export function onceOnline(failure: unknown, again: () => unknown): void {
  if (isUnanswered(failure)) void untilBack().then(() => repeat(again))
}

/**
 * For what is read every few seconds: it rests while the API doesn't answer, but a single answer that
 * gets lost delays nothing. Never fails.
 */
export function whileOnline(read: () => Promise<unknown>) {
  let isLost = false
  return singleFlight(async () => {
    const wasLost = isLost
    try {
      await read()
      isLost = false
    } catch (failure) {
      isLost = isUnanswered(failure)
      if (isLost && wasLost) await untilBack()
    }
  })
}

/** For a poll whose reading doesn't tell why it has failed. Something else may be what got no answer. */
export const isServerAway = (): boolean => isWaiting
