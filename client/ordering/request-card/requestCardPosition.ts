import { toFiniteNumber } from '@/client/core/api/readers'
import { storedText } from '@/client/core/storage/storedText'

/** Pixels that the pointer travels before a press on the card's title becomes a drag. */
export const requestCardDragThreshold = 4

export interface CardPosition {
  x: number
  y: number
}

const storedPosition = storedText('lm:requestCardPosition')

/** What can't be read or isn't a position counts as none. */
export function loadRequestCardPosition(): CardPosition | null {
  try {
    const stored = JSON.parse(storedPosition.read() ?? '')
    const x = toFiniteNumber(stored.x, Number.NaN)
    const y = toFiniteNumber(stored.y, Number.NaN)
    return Number.isNaN(x + y) ? null : { x, y }
  } catch {
    return null
  }
}

export const saveRequestCardPosition = ({ x, y }: CardPosition): void =>
  storedPosition.write(JSON.stringify({ x, y }))
