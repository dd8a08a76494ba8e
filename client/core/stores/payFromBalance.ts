import { isRefusedByServer } from '../http/request'
import { useUserStore } from './user'

interface Purse {
  /** What was in it before, as far as is known. */
  held: number
  look: () => Promise<number | undefined>
}

/**
 * Waits for a payment. When its answer gets lost, what is left in the purse tells whether it was
 * made: nobody should pay again because of that.
 */
export async function payFromPurse<Answer>(
  { held, look }: Purse,
  price: number,
  payment: Promise<Answer>,
): Promise<Answer | undefined> {
  try {
    return await payment
  } catch (failure) {
    if (isRefusedByServer(failure)) throw failure
    const left = await look().catch(() => undefined)
    // Another sum was spent elsewhere.
    if (!price || left !== held - price) throw failure
  }
}

export function payFromBalance<Answer>(
  currency: 'zs' | 'ml',
  price: number,
  payment: Promise<Answer>,
): Promise<Answer | undefined> {
  const user = useUserStore()
  const held = () => user.balance?.[currency] ?? 0
  const look = () => user.refreshBalance({ silent: true }).then(held)
  return payFromPurse({ held: held(), look }, price, payment)
}
