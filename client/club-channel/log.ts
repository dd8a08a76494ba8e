import { createLogger, failureWarner } from '@/client/core/log/logger'

export const logger = createLogger('俱乐部频道')
export const warn = failureWarner(logger)
