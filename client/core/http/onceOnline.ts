import { delay } from '@/shared/utils/delay'
import { isApiError } from './apiError'
import { untilServerAnswers } from './untilServerAnswers'

/** Does again what failed for want of a line, once there is one. What was refused stays so. */
export function onceOnline(failure: unknown, again: () => unknown): void {
  const isWithoutLine = isApiError(failure) && failure.code === -1
  if (isWithoutLine) void delay(2000).then(untilServerAnswers).then(again)
}
