import { tryOnScopeDispose } from '@vueuse/core'
import { type WatchSource, watch } from 'vue'
import { afterLostAnswer } from '../http/afterLostAnswer'
import { getRequestErrorMessage } from '../http/apiError'
import { payOnce } from './payOnce'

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
 * there is a row for it that wasn't there before. `purpose` tells its requests from those of other forms,
 * and `opening` changes when the form opens or closes: nothing is sent for one that has gone.
 */
export function useRecordedSend(purpose: string, opening: WatchSource) {
  let form = {}
  const leave = () => {
    form = {}
  }
  watch(opening, leave, { flush: 'sync' })
  tryOnScopeDispose(leave)

  return <Answer, Row>(
    wanted: unknown,
    send: () => Promise<Answer>,
    { read, keyOf, isIt }: Ledger<Row>,
  ): Promise<Answer | Row> =>
    payOnce<Set<unknown>, Answer | Row>([purpose, wanted], async (payment) => {
      const asking = form
      const rows = await read().catch((failure) => {
        // No refusal of the payment itself, which would be forgotten then.
        throw new Error(getRequestErrorMessage(failure))
      })
      if (form !== asking) throw new Error('已取消')
      payment.mark ??= new Set(rows.map(keyOf))
      const earlier = payment.mark
      const madeIn = (rows: Row[]) =>
        rows.find((row) => !earlier.has(keyOf(row)) && isIt(row, earlier))
      return madeIn(rows) ?? send().catch(afterLostAnswer(async () => madeIn(await read())))
    })
}
