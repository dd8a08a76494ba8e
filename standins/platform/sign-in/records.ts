export const initialSignIn = () => ({
  /** SMS codes that were sent, by mobile number. */
  smsCodes: new Map<string, string>(),
  onSmsCode: (_mobile: string, _code: string) => {},
})

/** Part of an account. */
export const initialAccess = () => ({
  mobile: '',
  country_code: '86',
  password: '',
  /** Part of every session token; raising it ends the sessions that are out. */
  session_round: 0,
})
