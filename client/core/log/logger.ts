import { type Logger, type LogMeta, toLogger } from '@/shared/log/logRecord'
import { getAppBridge, toPlain } from '../bridge/appBridge'

/** The log of one module of a page; its lines go into the desktop process's daily file. */
export const createLogger = (module: string): Logger =>
  toLogger(async (level, message, meta) => {
    try {
      await getAppBridge()?.log?.write(level, module, message, toPlain(meta))
    } catch {
      // A line that can't be written never breaks what it tells of.
    }
  })

/** The one way in which a failure is logged with the step that failed. */
export function logError(logger: Logger, failure: unknown, meta?: LogMeta): void {
  if (failure instanceof Error) {
    const { name, message, stack } = failure
    logger.error(message, { ...meta, error: { name, message, stack } })
  } else {
    logger.error(String(failure), { ...meta, error: failure })
  }
}

/** For `catch`: warns of a failure under the text of its step, and goes on. */
export const failureWarner = (logger: Logger) => (text: string) => (failure: unknown) =>
  logger.warn(text, { error: String(failure) })

/** Traces what comes in over signals; builds for users write no debug lines. */
export function writeLogLine(module: string, message: string, meta?: LogMeta): void {
  createLogger(module).debug(message, meta)
}
