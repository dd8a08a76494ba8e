import { afterLostAnswer } from '../http/afterLostAnswer'
import { useUserStore } from './user'

interface Purse {
  /** What was in it before, as far as is known. */
  held: number
  look: () => Promise<number | undefined>
}

/**
 * Waits for a payment. When its answer gets lost, what is left in the purse tells whether it was
 * made, and null stands for the answer. Another sum may have been spent elsewhere.
 */
export const payFromPurse = <Answer>(
  { held, look }: Purse,
  price: number,
  payment: Promise<Answer>,
): Promise<Answer | null> =>
  payment.catch(
    afterLostAnswer(async () => (price && (await look()) === held - price ? null : undefined)),
  )

export function payFromBalance<Answer>(
  currency: 'zs' | 'ml',
  price: number,
  payment: Promise<Answer>,
): Promise<Answer | null> {
  const user = useUserStore()
  const held = () => user.balance?.[currency] ?? 0
  const look = () => user.refreshBalance({ silent: true }).then(held)
  return payFromPurse({ held: held(), look }, price, payment)
}
