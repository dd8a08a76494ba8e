import type { z } from 'zod'
import { createLogger } from '../log/logger'

const logger = createLogger('API')

/** Fails where an answer leaves its record; the text can be shown and names the field. */
export function checkAnswer<Record extends z.ZodType>(
  record: Record,
  answer: unknown,
): z.output<Record> {
  const { data, error } = record.safeParse(answer)
  if (!error) return data as z.output<Record>
  const field = error.issues[0]?.path.join('.')
  const text = `服务器数据有误${field ? `（${field}）` : ''}`
  // A list that loads by itself tells nobody why it stays empty.
  logger.warn(text)
  throw new Error(text, { cause: error })
}
