let token = ''

/** The session token that this page's requests carry. */
export const getAuthToken = (): string | undefined => token || undefined

export function setAuthToken(value: string | null | undefined): void {
  token = value ?? ''
}

export const clearAuthToken = (): void => setAuthToken(null)
