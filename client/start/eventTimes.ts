/**
 * The framework keeps an event from handlers that are younger than it, by the computer's clock. When
 * that is set back, whatever was drawn before would hear no click until it has caught up.
 */
export function keepEventsYoung(): void {
  let latest = 0
  Object.defineProperty(Event.prototype, '_vts', {
    configurable: true,
    set(this: Event, time: number) {
      latest = Math.max(latest, time)
      const value = time < latest ? Number.POSITIVE_INFINITY : time
      Object.defineProperty(this, '_vts', { value })
    },
  })
}
