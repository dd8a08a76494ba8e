import { usePreferences } from '@/client/core/preferences/preferences'
import { useSounds } from '@/client/core/sound/useSounds'
import { flashMainWindow } from '@/client/core/window/flashMainWindow'

export interface UnreadCounts {
  notices: number
  messages: number
  /** Without those of muted conversations. */
  heardMessages: number
}

/** A conversation that isn't muted any more brings none. */
export const hasNewMessages = (before: UnreadCounts, now: UnreadCounts) =>
  now.messages > before.messages && now.heardMessages > before.heardMessages

/** What rings and flashes when more is unread than before. */
export function announceRise(before: UnreadCounts, now: UnreadCounts): void {
  const newMessages = hasNewMessages(before, now)
  const newNotices = now.notices > before.notices
  if (newMessages || newNotices) useSounds().playMessageSound()
  const { dmFlashEnabled } = usePreferences().preferences.notification
  if (newMessages && dmFlashEnabled) flashMainWindow()
}
