import { z } from 'zod'
import { isRecord } from '@/shared/utils/isRecord'
import { createLogger } from '../log/logger'
import { rowsIn, toList } from './lists'
import { type RawRecord, readNumber } from './readers'

/**
 * For long rows that are worth nothing unless they fit: their schema, made of `digits` and `words`, stands
 * in place of a reader. A row that doesn't fit is left out and logged; fields that the schema doesn't name
 * stay as they were sent.
 */

const logger = createLogger('API')

/** Numbers may come as digit texts, too. */
export const digits = z.preprocess((value) => readNumber(value) ?? value, z.number())

/** Texts of digits, such as phone numbers, may come as numbers. */
export const words = z.preprocess(
  (value) => (typeof value === 'number' ? String(value) : value),
  z.string(),
)

/** Some servers take empty lists and empty records for each other. */
const isLeftOut = (value: unknown) =>
  value === null || (typeof value === 'object' && Object.keys(value).length === 0)

function withoutLeftOut(value: unknown): unknown {
  if (Array.isArray(value)) return value.filter((one) => one !== null).map(withoutLeftOut)
  if (!isRecord(value)) return value
  const sent = Object.entries(value).filter(([, field]) => !isLeftOut(field))
  return Object.fromEntries(sent.map(([name, field]) => [name, withoutLeftOut(field)]))
}

/** Reads one row of a list: null counts as left out, and a row that doesn't fit its record, too. */
export const fitting =
  <Record extends z.ZodType>(record: Record) =>
  (row: RawRecord): z.output<Record> | undefined => {
    const { data, error } = record.safeParse(withoutLeftOut(row))
    // A row that is missing tells nobody why.
    if (error) logger.warn(`服务器数据有误（${error.issues[0]?.path.join('.')}）`, { row })
    return data
  }

/** `received` counts the rows that don't fit, too: a page that comes short is the last. */
export const toCheckedList =
  <Record extends z.ZodType>(record: Record) =>
  (answer: unknown) => ({
    ...toList(fitting(record))(answer),
    received: rowsIn(answer).length,
  })
