import { storedText } from '@/client/core/storage/storedText'

/** Milliseconds without a taker before the reminder comes, and between two reminders. */
export const noTakerReminderAge = 300_000
/** Milliseconds between two looks at the open request. */
export const noTakerCheckInterval = 60_000

const dismissalOf = (requestId: number) =>
  storedText(`lumora:no-grab-reminder-dismissed:${requestId}`)

export const isNoTakerReminderDismissed = (requestId: number): boolean =>
  requestId > 0 && dismissalOf(requestId).read() === 'true'

export function dismissNoTakerReminder(requestId: number): void {
  if (requestId > 0) dismissalOf(requestId).write('true')
}
