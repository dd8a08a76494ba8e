import { afterLostAnswer } from '../http/afterLostAnswer'
import { useUserStore } from './user'

interface Purse {
  /** What was in it before, as far as is known. */
  held: number
  look: () => Promise<number | undefined>
}

/**
 * Waits for a payment. When its answer gets lost, it was made if just its price is gone from the
 * purse, and null stands for the answer. Any other sum was spent elsewhere.
 */
export const payFromPurse = <Answer>(
  { held, look }: Purse,
  price: number,
  payment: Promise<Answer>,
): Promise<Answer | null> =>
  payment.catch(
    afterLostAnswer(async () => {
      const spent = held - ((await look()) ?? held)
      // Sums with decimals miss each other by a hair.
      return price > 0 && Math.abs(spent - price) < 0.001 ? null : undefined
    }),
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
