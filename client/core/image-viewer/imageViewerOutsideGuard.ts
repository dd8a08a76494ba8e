const CLOSING_MS = 400

let inUseUntil = 0

export function markViewerOpened(): void {
  inUseUntil = Number.POSITIVE_INFINITY
}

/** The second click of a double click on the fading viewer must not reach what lies below. */
export function markViewerClosed(): void {
  inUseUntil = performance.now() + CLOSING_MS
}

/** Keeps a dialog open while a viewer on top of it is used or has just closed. */
export function imageViewerOutsideGuard(event: Event): void {
  if (performance.now() < inUseUntil) event.preventDefault()
}
