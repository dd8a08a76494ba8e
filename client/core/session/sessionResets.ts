const resets: (() => void)[] = []

/** Whoever above the core keeps something of the signed-in user empties it here at logout. */
export function onSessionEnd(reset: () => void): void {
  resets.push(reset)
}

export function resetSessionState(): void {
  for (const reset of resets) reset()
}
