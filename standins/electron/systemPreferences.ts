/*
 * Answers every question about system permissions with yes, so the client never waits for a
 * prompt.
 */
import type * as Electron from 'electron'

/** The user has allowed everything. */
export const systemPreferences: Pick<
  Electron.SystemPreferences,
  'askForMediaAccess' | 'getMediaAccessStatus' | 'isTrustedAccessibilityClient'
> = {
  getMediaAccessStatus: () => 'granted',
  askForMediaAccess: async () => true,
  isTrustedAccessibilityClient: () => true,
}
