import { afterLostAnswer } from '../http/afterLostAnswer'

/** Where the server lists what the request makes. */
interface Ledger<Row> {
  /** The newest rows. */
  read: () => Promise<Row[]>
  keyOf: (row: Row) => unknown
  /** Whether a new row is what was asked for. */
  isIt: (row: Row) => boolean
}

/**
 * Sends what must not be made twice, and tells even without its answer whether it was: then there is
 * a row for it that wasn't there before.
 */
export async function sendRecorded<Answer, Row>(
  send: () => Promise<Answer>,
  { read, keyOf, isIt }: Ledger<Row>,
): Promise<Answer | Row> {
  const earlier = new Set((await read()).map(keyOf))
  return send().catch(
    afterLostAnswer(async () =>
      (await read()).find((row) => !earlier.has(keyOf(row)) && isIt(row)),
    ),
  )
}
