import { ApiError } from '../http/apiError'
import { type RawRecord, readObject } from './readers'

/** Reads the record of an answer that is worth nothing without one, as a proxy's own page is. */
export const toNeededRecord =
  <Value>(read: (record: RawRecord) => Value, failure: string) =>
  (answer: unknown): Value => {
    const record = readObject(answer)
    if (!record) throw new ApiError(-1, failure)
    return read(record)
  }
