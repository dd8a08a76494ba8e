import { z } from 'zod'
import { logLevels, processLabels } from '../log/logRecord'
import { request } from './channel'

const logEntry = z.object(
  {
    level: z.enum(logLevels, 'invalid log level'),
    module: z.string('invalid log module').min(1, 'invalid log module'),
    message: z.string('invalid log message'),
    meta: z.record(z.string(), z.unknown(), 'invalid log meta').optional(),
    process: z.enum(processLabels, 'invalid log process').default(processLabels.page),
  },
  'invalid log payload',
)

/** What does not fit counts as left out. */
const tailRequest = z
  .object({
    lines: z.number().optional().catch(undefined),
    date: z
      .string()
      .regex(/^\d{4}-\d{2}-\d{2}$/)
      .optional()
      .catch(undefined),
    minLevel: z.enum(logLevels).optional().catch(undefined),
  })
  .catch({})

export type LogEntry = z.infer<typeof logEntry>
export type LogTailRequest = z.infer<typeof tailRequest>

export const logIpc = {
  write: request()('log:write', { payload: logEntry }),
  readTail: request<string>()('log:read-tail', { payload: tailRequest }),
}
