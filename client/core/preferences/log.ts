import { createLogger } from '../log/logger'

const logger = createLogger('偏好')

/** For `catch`: logs the failure under this text and goes on. */
export const warn = (text: string) => (failure: unknown) =>
  logger.warn(text, { error: String(failure) })
