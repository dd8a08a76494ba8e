import { isRecord } from '@/shared/utils/isRecord'
import type { World } from '../world'

/**
 * Many servers keep no types: they write all digits as texts, or all as numbers, null for what is
 * missing, and an empty record as an empty list.
 */
type Digits = 'as they are' | 'texts' | 'numbers'

export const initialManners = () => ({ apiManners: { digits: 'as they are' as Digits } })

export const mannersControl = (world: World) => ({
  /** Holds for answers and for the platform's own signals. */
  setApiManners: (manners: World['apiManners']) => {
    Object.assign(world.apiManners, manners)
  },
})

/** An answer or a signal as the server writes it. */
export function written({ apiManners: { digits } }: World, value: object): object {
  if (digits === 'as they are') return value
  return JSON.parse(
    JSON.stringify(value, (_, one) => {
      if (digits === 'texts' && typeof one === 'number') return `${one}`
      // Longer ones would lose their last digits.
      const isNumeric = typeof one === 'string' && /^[1-9]\d{0,14}$/.test(one)
      if (digits === 'numbers' && isNumeric) return Number(one)
      return isRecord(one) && Object.keys(one).length === 0 ? [] : (one ?? null)
    }),
  )
}
