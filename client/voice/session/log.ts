import { createLogger, logError } from '@/client/core/log/logger'

export const logger = createLogger('语音房')

/** For `catch`: notes the step that failed, and goes on. */
export const logStage = (stage: string) => (failure: unknown) =>
  logError(logger, failure, { stage })
