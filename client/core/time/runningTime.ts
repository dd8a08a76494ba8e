const two = (number: number) => String(number).padStart(2, '0')

/** What a running clock shows: 01:05, from an hour on 1:02:05. */
export function formatRunningTime(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000))
  const minutes = Math.floor(seconds / 60)
  const hours = Math.floor(minutes / 60)
  const clock = `${two(minutes % 60)}:${two(seconds % 60)}`
  return hours ? `${hours}:${clock}` : clock
}

/** The same with its hours from the start: 00:01:05. */
export const formatServiceTime = (ms: number): string =>
  ms < 3_600_000 ? `00:${formatRunningTime(ms)}` : formatRunningTime(ms).padStart(8, '0')
