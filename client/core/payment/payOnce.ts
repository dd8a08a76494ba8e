import { isRefusedByServer } from '../http/apiError'

interface Payment<Mark> {
  /** By what the server, or its lists, tell whether it was made. */
  mark?: Mark
  outcome?: Promise<unknown>
  /** When the same once more is another one. */
  until: number
}

const payments = new Map<string, Payment<unknown>>()
/** For one whose fate is unknown. */
const memory = 5 * 60_000

/**
 * For what mustn't be made twice, whatever dialog asks for it. The same that is under way is joined. One
 * without an answer may have been made, so the same once more gets the `mark` of the first.
 */
export function payOnce<Mark, Answer>(
  wanted: unknown,
  pay: (payment: { mark?: Mark }) => Promise<Answer>,
): Promise<Answer> {
  const name = JSON.stringify(wanted)
  const known = payments.get(name) as Payment<Mark> | undefined
  const payment = known && performance.now() < known.until ? known : { until: 0 }
  payments.set(name, payment)

  const end = (remembered: number) => {
    payment.outcome = undefined
    payment.until = performance.now() + remembered
  }
  payment.until = Number.POSITIVE_INFINITY
  payment.outcome ??= pay(payment).then(
    (answer) => {
      end(0)
      return answer
    },
    (failure) => {
      end(isRefusedByServer(failure) ? 0 : memory)
      throw failure
    },
  )
  return payment.outcome as Promise<Answer>
}
