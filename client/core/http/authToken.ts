let token = ''
let signIn: Promise<unknown> | undefined

/** A page may be drawn before somebody has signed in; its calls are sent once they have. */
export const untilSignedIn = (): Promise<unknown> | undefined => signIn

export function awaitSignIn(end: Promise<unknown>): void {
  signIn = end
}

/** The session token that this page's requests carry. */
export const getAuthToken = (): string | undefined => token || undefined

export function setAuthToken(value: string | null | undefined): void {
  token = value ?? ''
}

export const clearAuthToken = (): void => setAuthToken(null)
