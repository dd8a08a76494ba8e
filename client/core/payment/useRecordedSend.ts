import { type WatchSource, watch } from 'vue'
import { afterLostAnswer } from '../http/afterLostAnswer'
import { isRefusedByServer } from '../http/apiError'

/** Where the server lists what the request makes. */
interface Ledger<Row> {
  /** The newest rows. */
  read: () => Promise<Row[]>
  keyOf: (row: Row) => unknown
  /** Whether a new row is what was asked for; `earlier` has the keys of those before it. */
  isIt: (row: Row, earlier: Set<unknown>) => boolean
}

/**
 * For a form whose request must not be made twice. Tells even without its answer whether it was: then
 * there is a row for it that wasn't there before. `opening` changes when the form opens or closes: until
 * then, the same once more is meant to be the one whose fate stayed unknown, and afterwards nothing is
 * sent any more.
 */
export function useRecordedSend(opening: WatchSource) {
  let undecided: { wanted?: string; earlier?: Set<unknown> } = {}
  const forget = () => {
    undecided = {}
  }
  watch(opening, forget, { flush: 'sync' })

  return async function sendRecorded<Answer, Row>(
    body: object,
    send: () => Promise<Answer>,
    { read, keyOf, isIt }: Ledger<Row>,
  ): Promise<Answer | Row> {
    const wanted = JSON.stringify(body)
    const before = undecided
    const rows = await read()
    if (undecided !== before) throw new Error('已取消')
    const earlier =
      (before.wanted === wanted && before.earlier) || new Set<unknown>(rows.map(keyOf))
    const madeIn = (rows: Row[]) =>
      rows.find((row) => !earlier.has(keyOf(row)) && isIt(row, earlier))
    undecided = { wanted, earlier }
    try {
      const made =
        madeIn(rows) ?? (await send().catch(afterLostAnswer(async () => madeIn(await read()))))
      forget()
      return made
    } catch (failure) {
      if (isRefusedByServer(failure)) forget()
      throw failure
    }
  }
}
