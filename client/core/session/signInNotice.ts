import type { LogoutReason } from './endSession'

const key = 'lumora:sign-in-notice'

/** Whoever is signed out without having asked for it reads why in the sign-in window. */
export function leaveSignInNotice(reason: LogoutReason): void {
  const kicked = reason.startsWith('im-kicked-out')
  const notice = kicked ? '账号已在其他设备登录，请重新登录' : '登录已失效，请重新登录'
  localStorage.setItem(key, notice)
}

/** The notice is read once. */
export function takeSignInNotice(): string | null {
  const notice = localStorage.getItem(key)
  localStorage.removeItem(key)
  return notice
}
