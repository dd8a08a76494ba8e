import { storedText } from '../storage/storedText'
import type { LogoutReason } from './endSession'

const stored = storedText('lumora:sign-in-notice')

/** Whoever is signed out without having asked for it reads why in the sign-in window. */
export const leaveSignInNotice = (reason: LogoutReason): void => stored.write(noticeFor(reason))

function noticeFor(reason: LogoutReason): string {
  if (reason.startsWith('im-kicked-out')) return '账号已在其他设备登录，请重新登录'
  const expired = reason === 'api-unauthorized' || reason === 'bridge:session-expired'
  return expired ? '登录已失效，请重新登录' : ''
}

export const isAskedFor = (reason: LogoutReason): boolean => !noticeFor(reason)

/** The notice is read once. */
export function takeSignInNotice(): string | null {
  const notice = stored.read()
  stored.write(null)
  return notice
}
