import { storedText } from '@/client/core/storage/storedText'

const dismissal = (clubId: number) => storedText(`lumora:club-order-notice-dismissed:${clubId}`)

/** Whether a club's notice no longer opens by itself. */
export const isOrderNoticeDismissed = (clubId: number): boolean =>
  dismissal(clubId).read() === 'true'

export const dismissOrderNotice = (clubId: number, dismissed: boolean): void =>
  dismissal(clubId).write(dismissed ? 'true' : null)
