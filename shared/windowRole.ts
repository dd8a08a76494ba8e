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

/** Where the main window's page waits until a user has signed in. */
export const preparedRoute = '/prepared'
