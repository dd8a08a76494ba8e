/** The time in milliseconds, a "-" and the hexadecimal digits of a random fraction. */
export function createRequestId(): string {
  return `${Date.now()}-${Math.random().toString(16).slice(2)}`
}
