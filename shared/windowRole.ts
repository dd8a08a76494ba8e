export const windowRoles = [
  'auth',
  'main',
  'imHost',
  'message',
  'floating',
  'web',
  'screenSharePopup',
] as const

export type WindowRole = (typeof windowRoles)[number]

export const windowRoleArgument = '--window-role='
