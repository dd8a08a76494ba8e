let skipNext = false

/** The next navigation, whichever it is, doesn't ask about the voice room. */
export function skipNextLeaveGuard(): void {
  skipNext = true
}

export function consumeLeaveGuardSkip(): boolean {
  const skip = skipNext
  skipNext = false
  return skip
}
