/** The server writes times as Beijing wall-clock time without a zone. */
export const beijingTime = (minutesFromNow = 0) =>
  new Date(Date.now() + (minutesFromNow + 8 * 60) * 60_000)
    .toISOString()
    .slice(0, 19)
    .replace('T', ' ')
