/** What an error says, or the given text when it says nothing. */
export const errorText = (error: unknown, fallback = String(error)): string =>
  (error instanceof Error && error.message) || fallback
