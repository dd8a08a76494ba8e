import { createLogger, failureWarner } from '../log/logger'

export const warn = failureWarner(createLogger('偏好'))
