/*
 * Gives the audition room's modules one logger to share.
 */
import { createLogger } from '@/client/core/log/logger'

export const logger = createLogger('试音房')
