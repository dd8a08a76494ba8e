import type { z } from 'zod'

/** Fails where an answer leaves its record; the text can be shown and names the field. */
export function checkAnswer<Record extends z.ZodType>(
  record: Record,
  answer: unknown,
): z.output<Record> {
  const { data, error } = record.safeParse(answer)
  if (!error) return data as z.output<Record>
  const field = error.issues[0]?.path.join('.')
  throw new Error(`服务器数据有误${field ? `（${field}）` : ''}`, { cause: error })
}
