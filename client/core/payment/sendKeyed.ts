import { afterLostAnswer, sentAgain } from '../http/afterLostAnswer'
import { payOnce } from './payOnce'

/**
 * For what the server makes once for a key. What may have been made before keeps its first key, whatever
 * `key` comes with it; without an answer it is sent again, for as long as its form `isOpen`.
 */
export const sendKeyed = <Answer>(
  wanted: unknown,
  key: string,
  send: (key: string) => Promise<Answer>,
  isOpen: () => boolean,
): Promise<Answer> =>
  payOnce<string, Answer>(wanted, (payment) => {
    payment.mark ??= key
    const own = payment.mark
    const sendOwn = () => send(own)
    const again = sentAgain(sendOwn)
    return sendOwn().catch(afterLostAnswer(async () => (isOpen() ? again() : undefined)))
  })
