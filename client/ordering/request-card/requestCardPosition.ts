import { toFiniteNumber } from '@/client/core/api/readers'
import type { Position } from '@/client/core/storage/storedPosition'
import { storedText } from '@/client/core/storage/storedText'

const storedPosition = storedText('lm:requestCardPosition')

/** What can't be read or isn't a position counts as none. */
export function loadRequestCardPosition(): Position | null {
  try {
    const stored = JSON.parse(storedPosition.read() ?? '')
    const x = toFiniteNumber(stored.x, Number.NaN)
    const y = toFiniteNumber(stored.y, Number.NaN)
    return Number.isNaN(x + y) ? null : { x, y }
  } catch {
    return null
  }
}

export const saveRequestCardPosition = ({ x, y }: Position): void =>
  storedPosition.write(JSON.stringify({ x, y }))
