import { inspect } from 'node:util'
import { createMainLogger } from '../utils/mainLogger'

/** Errors that nobody caught go to the log; the user never sees a dialog, and the client runs on. */
export function logUnhandledErrors(): void {
  const logger = createMainLogger('未捕获异常')
  const log = (error: unknown) =>
    logger.error(error instanceof Error ? String(error) : inspect(error), { error })
  process.on('uncaughtException', log)
  process.on('unhandledRejection', log)
}
