/**
 * A text in the page's storage. Storage may be full or switched off: then nothing is remembered,
 * and whoever asks starts as the first time.
 */
export const storedText = (key: string, storage = () => localStorage) => ({
  read(): string | null {
    try {
      return storage().getItem(key)
    } catch {
      return null
    }
  },
  /** null forgets it. */
  write(value: string | null): void {
    try {
      if (value === null) storage().removeItem(key)
      else storage().setItem(key, value)
    } catch {}
  },
})
