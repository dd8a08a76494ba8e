const mainland = '86'

/** The form in which a calling code is sent: digits alone. */
export const normalizeDialCode = (code: string): string =>
  code.trim().replace(/^\+/, '') || mainland

export const isMainlandDialCode = (code: string): boolean => normalizeDialCode(code) === mainland

export const phoneLengthLimit = (code: string): number => (isMainlandDialCode(code) ? 11 : 15)

/** What to tell the user about a number; nothing when it is valid. */
export function validatePhoneNumber(number: string, code: string): string | undefined {
  if (!number) return '请输入手机号'
  const valid = isMainlandDialCode(code) ? /^1[3-9]\d{9}$/ : /^\d{4,15}$/
  return valid.test(number) ? undefined : '请输入正确的手机号'
}

export function formatPhoneWithDialCode(number: string, code: string): string {
  const shown = number.trim()
  if (!shown || isMainlandDialCode(code)) return shown
  return `+${normalizeDialCode(code)} ${shown}`
}
