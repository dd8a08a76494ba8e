import { toFiniteNumber } from '../../core/api/readers'
import { createLogger } from '../../core/log/logger'

/** The floating card of the customer's open request, and the reminder that nobody takes it. */
export const requestCardLogger = createLogger('全局需求卡片')
export const noTakerReminderLogger = createLogger('无人接单提醒')

/** Pixels that the pointer travels before a press on the card's title becomes a drag. */
export const requestCardDragThreshold = 4

/** Milliseconds without a taker before the reminder comes, and between two reminders. */
export const noTakerReminderAge = 300_000
/** Milliseconds between two looks at the open request. */
export const noTakerCheckInterval = 60_000

export interface CardPosition {
  x: number
  y: number
}

const positionKey = 'lm:requestCardPosition'
const dismissalKey = (requestId: number) => `lumora:no-grab-reminder-dismissed:${requestId}`

export function loadRequestCardPosition(): CardPosition | null {
  try {
    const stored = JSON.parse(localStorage.getItem(positionKey) ?? '')
    const x = toFiniteNumber(stored.x, Number.NaN)
    const y = toFiniteNumber(stored.y, Number.NaN)
    return Number.isNaN(x + y) ? null : { x, y }
  } catch {
    return null
  }
}

export const saveRequestCardPosition = ({ x, y }: CardPosition): void =>
  store(positionKey, JSON.stringify({ x, y }))

export function isNoTakerReminderDismissed(requestId: number): boolean {
  try {
    return requestId > 0 && localStorage.getItem(dismissalKey(requestId)) === 'true'
  } catch {
    return false
  }
}

export function dismissNoTakerReminder(requestId: number): void {
  if (requestId > 0) store(dismissalKey(requestId), 'true')
}

/** Storage may be full or switched off; the card then starts at its usual place again. */
function store(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch {}
}
