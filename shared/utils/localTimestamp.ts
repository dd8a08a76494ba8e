/** "2026-03-05 07:08:09.012" in the machine's own time zone. */
export const localTimestamp = (at: Date): string =>
  new Date(at.getTime() - at.getTimezoneOffset() * 60_000)
    .toISOString()
    .slice(0, 23)
    .replace('T', ' ')

/** "20260305-070809", for the names of files. */
export const fileTimestamp = (at: Date): string =>
  localTimestamp(at).slice(0, 19).replace(/[-:]/g, '').replace(' ', '-')
