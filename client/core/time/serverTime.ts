/** The server writes Beijing wall-clock time, whatever zone this computer is in. */
const UTC8_OFFSET_MS = 8 * 3_600_000

const numberText = /^\d+(\.\d+)?$/
// Anchored: a text that names its own zone must reach the general parser.
const wallClock =
  /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[ T](\d{1,2}):(\d{2})(?::(\d{2})(?:\.(\d{1,3}))?)?)?$/

/** Any time value of the server, in milliseconds since 1970. */
export function parseServerTime(value: unknown): number | undefined {
  if (typeof value === 'number') return fromNumber(value)
  if (typeof value !== 'string') return
  const text = value.trim()
  if (numberText.test(text)) return fromNumber(Number(text))

  const parts = wallClock.exec(text)
  const time = parts ? fromWallClock(parts) : Date.parse(text)
  return Number.isFinite(time) ? time : undefined
}

/** Seconds, or milliseconds when seconds would lie centuries ahead. */
function fromNumber(value: number): number | undefined {
  if (!Number.isFinite(value) || value <= 0) return
  return value > 1e10 ? value : Math.round(value * 1000)
}

function fromWallClock([, ...parts]: string[]): number {
  const fraction = Number((parts.pop() ?? '').padEnd(3, '0'))
  const [year = 0, month = 1, day = 1, hours, minutes, seconds] = parts.map((part) =>
    Number(part ?? 0),
  )
  return Date.UTC(year, month - 1, day, hours, minutes, seconds, fraction) - UTC8_OFFSET_MS
}

/** "2024-03-05 09:07" in Beijing; a text that is no time is returned as it is. */
export function formatDateTime(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : ''
  const time = parseServerTime(value)
  if (time === undefined) return text || '-'
  const shifted = new Date(time + UTC8_OFFSET_MS)
  if (Number.isNaN(shifted.getTime())) return text || '-'
  return shifted.toISOString().slice(0, 16).replace('T', ' ')
}
