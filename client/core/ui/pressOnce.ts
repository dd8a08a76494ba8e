/** When an overlay gave the focus back last. */
let focusReturnedAt = Number.NEGATIVE_INFINITY
export function markFocusReturned(): void {
  focusReturnedAt = performance.now()
}

let enteredAt = Number.NEGATIVE_INFINITY
let isOvertaken = false

/**
 * Enter that is held down, or pressed on and on, would go on to press whatever gets the focus next: once a
 * payment's dialog has closed, it would open that anew and pay again.
 */
export function pressOnce(event: KeyboardEvent): void {
  if (event.key !== 'Enter') return
  const now = performance.now()
  isOvertaken = now - enteredAt < 600 && (isOvertaken || focusReturnedAt > enteredAt)
  enteredAt = now
  const isPress = event.target instanceof Element && event.target.matches('button, input')
  if (isPress && (event.repeat || isOvertaken)) event.preventDefault()
}
