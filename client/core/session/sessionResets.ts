import type { LogoutReason } from './endSession'

const farewells: ((reason: LogoutReason) => Promise<void>)[] = []
const resets: ((reason: LogoutReason) => void)[] = []

/** Whoever above the core has the user somewhere on the server takes them out before the logout. */
export function beforeSessionEnd(farewell: (reason: LogoutReason) => Promise<void>): void {
  farewells.push(farewell)
}

export const sayFarewell = (reason: LogoutReason) =>
  Promise.allSettled(farewells.map((farewell) => farewell(reason)))

/** Whoever above the core keeps something of the signed-in user empties it here at logout. */
export function onSessionEnd(reset: (reason: LogoutReason) => void): void {
  resets.push(reset)
}

export function resetSessionState(reason: LogoutReason): void {
  for (const reset of resets) reset(reason)
}
